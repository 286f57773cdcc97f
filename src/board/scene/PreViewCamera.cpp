#include "board/scene/PreViewCamera.h"

#include <algorithm>
#include <utility>

#include "board/view/BoardSpace.h"
#include "board/view/FieldContainer.h"
#include "engine/core/Framework.h"
#include "match3/level/LevelConfig.h"
#include "platform/time/FrameClock.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

namespace {

constexpr double SPEED = 500;  // pixels a second; half of it on short ways
constexpr double SHORT_WAY = 4 * CELL_SIZE;

bool isOnLine(FieldCoord before, FieldCoord here, FieldCoord after) {
  return (before.x == here.x && here.x == after.x) || (before.y == here.y && here.y == after.y);
}

}  // namespace

PreViewCamera::PreViewCamera(FieldContainer& board, const LevelConfig& config)
    : _board(board), _home(config.cameraTargets.front()) {
  const auto& all = config.cameraTargets;
  for (std::size_t i = 0; i < all.size(); ++i)
    if (i == 0 || i + 1 == all.size() || !isOnLine(all[i - 1], all[i], all[i + 1]))
      _targets.push_back(all[i]);
  if (!config.reverseLevelIntroCameraScroll) std::reverse(_targets.begin(), _targets.end());
  _board.lookAt(_targets.front());
}

PreViewCamera::~PreViewCamera() {
  end();
}

void PreViewCamera::play(std::function<void()> onComplete) {
  if (_targets.size() < 2) return onComplete();
  _onComplete = std::move(onComplete);
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::MOVE_CAMERA,
                     {.instance = SoundNames::MOVE_CAMERA, .loop = SoundManager::ENDLESS});
  hop();
}

void PreViewCamera::comeBack(std::function<void()> onComplete) {
  _targets = {_targets[_current]};
  if (!_targets.front().isSameCell(_home)) _targets.push_back(_home);
  _current = 0;
  play(std::move(onComplete));
}

void PreViewCamera::hop() {
  if (_current + 1 == _targets.size()) {
    end();
    return std::exchange(_onComplete, nullptr)();
  }
  const Point place = FieldContainer::placeFor(_targets[++_current]);
  const double way = (place - Point{_board.x(), _board.y()}).length();
  frames()
      .tween(_board, way / SPEED * (way > SHORT_WAY ? 1 : 2), Ease::IN_OUT)
      ->to(Property::X, place.x)
      .to(Property::Y, place.y)
      .ownedBy(*this)
      .onComplete(alive([this] { hop(); }));
}

void PreViewCamera::end() {
  if (_onComplete)
    SoundManager::stop(SoundManager::COLLECTION_SOUNDS, SoundNames::MOVE_CAMERA, SoundNames::MOVE_CAMERA);
}

}  // namespace ravelo
