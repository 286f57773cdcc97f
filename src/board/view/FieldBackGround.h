#pragma once

#include "platform/display/Mesh.h"

namespace ravelo {

class FieldModel;

// The shape of the board: chequered cells, and a frame wherever it ends.
class FieldBackGround : public Mesh {
 public:
  explicit FieldBackGround(const FieldModel& model);
};

}  // namespace ravelo
