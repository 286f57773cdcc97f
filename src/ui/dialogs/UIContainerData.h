#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/Value.h"

namespace ravelo {

class Product;

// What a dialog is told before it opens. Each reads the fields that concern it.
struct UIContainerData {
  // A level and how it went.
  int level = 0;
  int stars = 0;
  int score = 0;
  Value customInfo = Value::map();  // its result record

  // A message. Of a question, each function belongs to its button.
  std::string title = {}, message = {}, okButtonText = {}, noButtonText = {};
  std::function<void()> onOkButton = {}, onNoButton = {};

  // A step of the tutorial: its film and the token of its text.
  std::string frame = {}, text = {};

  // The shop.
  std::string boosterName = {};
  std::shared_ptr<Product> product = {};
  int quantity = 0;

  // Called once, when the dialog has closed. A newer popup that takes its place closes it, too.
  std::function<void()> callback = {};
};

}  // namespace ravelo
