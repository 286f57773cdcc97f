#pragma once

#include "platform/geometry/Point.h"
#include "platform/geometry/Rectangle.h"

namespace ravelo {

// Leads from one coordinate space into another: scales, turns and moves.
//   x' = a x + c y + tx        y' = b x + d y + ty
struct Matrix {
  double a = 1;
  double b = 0;
  double c = 0;
  double d = 1;
  double tx = 0;
  double ty = 0;

  static Matrix translation(double x, double y) { return {1, 0, 0, 1, x, y}; }
  static Matrix scaling(double x, double y) { return {x, 0, 0, y, 0, 0}; }

  // outer * inner: first inner, then outer.
  Matrix operator*(const Matrix& inner) const {
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  Point operator*(Point point) const {
    return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty};
  }

  bool isInvertible() const { return a * d - b * c != 0; }
  // Of a space squeezed to nothing there is no way back: everything lands on its origin.
  Matrix inverse() const {
    const double determinant = a * d - b * c;
    if (determinant == 0) return {0, 0, 0, 0, 0, 0};
    return {d / determinant,
            -b / determinant,
            -c / determinant,
            a / determinant,
            (c * ty - d * tx) / determinant,
            (b * tx - a * ty) / determinant};
  }

  // The upright rectangle around the transformed one.
  Rectangle boundsOf(const Rectangle& rectangle) const {
    const Point corner = *this * Point{rectangle.x, rectangle.y};
    const double acrossX = a * rectangle.width;
    const double acrossY = b * rectangle.width;
    const double downX = c * rectangle.height;
    const double downY = d * rectangle.height;
    return {corner.x + std::min(acrossX, 0.0) + std::min(downX, 0.0),
            corner.y + std::min(acrossY, 0.0) + std::min(downY, 0.0), std::abs(acrossX) + std::abs(downX),
            std::abs(acrossY) + std::abs(downY)};
  }

  bool operator==(const Matrix&) const = default;
};

}  // namespace ravelo
