#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/display/Container.h"

namespace ravelo {

class TextField;

// One counter of a goal panel: a picture, how many there are, and a tick once there are enough.
class TargetIconSB {
 public:
  // A goal of 0 or less counts down to 0.
  TargetIconSB(int value, int maxValue, const std::shared_ptr<Container>& container, std::string type);

  // Several overlap in the place of one. None: the picture of the layout stays.
  void setIcons(const std::vector<std::string>& names);
  // A new number is heard and seen.
  void updateValue(int newValue);

  int value() const { return _value; }
  const std::string& type() const { return _type; }  // what is counted
  double percent() const;                            // from 0 to 1
  bool isComplete() const { return _maxValue > 0 ? _value >= _maxValue : _value <= 0; }
  std::string getText() const;
  std::shared_ptr<Node> icon() const { return _icon.lock(); }

 private:
  void pulse();
  void showComplete();

  int _value;
  const int _maxValue, _initValue;
  const std::string _type;
  std::weak_ptr<TextField> _text;
  std::weak_ptr<Node> _icon, _active, _complete;  // parts of the screen
  double _iconWidth = 0, _iconHeight = 0;
};

}  // namespace ravelo
