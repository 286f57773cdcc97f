#include "engine/core/Run.h"

#include <stdexcept>
#include <utility>

#include "engine/core/Framework.h"
#include "platform/display/Layer.h"
#include "platform/loop/Device.h"

namespace ravelo {

namespace {

void clear(Layer& layer) {
  layer.stage().removeChildren(true);
  layer.clock().clear();
  layer.freeRemoved();
}

}  // namespace

Run* Run::_current = nullptr;

Run::Run(Device& device) : _device(device) {
  if (_current) throw std::logic_error("Run: the last one has not ended yet");
  _current = this;
  get<Framework>();  // made first, it ends last: texts and pictures on the screen rest on it
}

Run::~Run() {
  clear(_device.topLayer());
  if (_device.gameLayer()) clear(*_device.gameLayer());
  while (!_order.empty()) {
    const auto last = std::move(_services[_order.back()]);
    _order.pop_back();
  }
  _current = nullptr;
}

Device& Run::device() {
  if (!_current) throw std::logic_error("Run: no run to take a service from");
  return _current->_device;
}

std::size_t Run::nextPlace() {
  static std::size_t places = 0;
  return places++;
}

void* Run::find(std::size_t place) {
  if (!_current) throw std::logic_error("Run: no run to take a service from");
  return place < _current->_services.size() ? _current->_services[place].get() : nullptr;
}

void Run::keep(std::size_t place, std::shared_ptr<void> service) {
  auto& services = _current->_services;
  if (place >= services.size()) services.resize(place + 1);
  services[place] = std::move(service);
  _current->_order.push_back(place);
}

}  // namespace ravelo
