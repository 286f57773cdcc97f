#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Lifetime.h"
#include "platform/controls/ScrollContainer.h"

namespace ravelo {

class MailGroupSB;

// The rows of the mail panel. They are there only while the panel is open, and follow the inbox.
class MailListSB : public Lifetime {
 public:
  // Gifts that were taken are on their way from their row.
  using Taken = std::function<void(const MailGroupSB& row)>;
  MailListSB(std::shared_ptr<ScrollContainer> list, Taken whenTaken);

  void show();
  void hide();
  void update();
  double getListHeight() const { return _list->height(); }
  void setListHeight(double height) { _list->setHeight(height); }

 private:
  using Rows = std::vector<std::shared_ptr<MailGroupSB>>;

  const std::shared_ptr<ScrollContainer> _list;
  const Taken _whenTaken;
  Rows _rows;  // without those on their way out
  bool _isShown = false;
};

}  // namespace ravelo
