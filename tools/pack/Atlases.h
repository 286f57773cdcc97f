#pragma once

#include <string>
#include <vector>

#include "Drawing.h"
#include "platform/assets/Pack.h"

namespace ravelo {

// Lays pictures side by side into as few and small atlases as will do.
class Atlases {
 public:
  // Each fits into an atlas: Artist refuses larger ones.
  explicit Atlases(const std::vector<Drawing>& drawings);

  // Adds the atlases and their pictures to a pack; its views point into this object.
  void addTo(Pack& pack) const;

 private:
  struct Atlas {
    int width, height;
    std::string pixels;
  };
  std::vector<Atlas> _atlases;
  std::vector<Pack::Picture> _pictures;
};

}  // namespace ravelo
