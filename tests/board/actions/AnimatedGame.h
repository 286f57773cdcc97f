#pragma once

#include <memory>

#include "board/actions/ActionViewProcessor.h"
#include "board/view/GameViewConfig.h"
#include "engine/core/Framework.h"
#include "match3/LevelFixture.h"
#include "match3/actions/ActionAnimator.h"
#include "platform/assets/AssetManager.h"
#include "platform/display/Image.h"
#include "platform/display/Layer.h"
#include "platform/display/Stage.h"
#include "platform/loop/Device.h"

namespace ravelo {

// A level of a few lines on the screen of a run, with what the game screen would have around it.
class AnimatedGame : public GameScreenHooks {
 public:
  static constexpr int BOARD_X = 352, BOARD_Y = 72;

  AnimatedGame(Device& device, std::vector<std::string_view> rows) : game(std::move(rows)), _device(device) {
    game.makeProcessor = [this](Match3Logic& level) {
      auto made = std::make_unique<ActionViewProcessor>(level, views);
      _processor = made.get();
      return made;
    };
  }
  ~AnimatedGame() override { close(); }

  void start(std::uint32_t seed = 5489) {
    game.start(seed);
    Stage& stage = *Framework::stageStarling();
    _board = stage.addChild(std::make_shared<Container>());
    _board->setPosition(BOARD_X, BOARD_Y);
    _overlay = stage.addChild(std::make_shared<Container>());
    _icon = _overlay->addChild(
        std::make_shared<Image>(Framework::assetManager().getTexture("level_icon_collector")));
    _icon->setPosition(BOARD_X - 80, BOARD_Y);
    _icon->setWidth(64);
    _icon->setHeight(64);
    views.build(*game.level, *_board, *this);
  }
  void close() {
    if (!_processor) return;
    _processor->stop();
    _processor = nullptr;
    game.level->dispose();
    _board->removeFromParent(true);
    _overlay->removeFromParent(true);
  }

  bool isPlaying() const { return !game.level->animator().isEmptyAnimations(); }
  // False when it does not come to rest within two minutes.
  bool waitForRest() {
    for (int turn = 0; isPlaying() && turn < 120 * Device::FRAMES_PER_SECOND; ++turn)
      _device.turn();
    return !isPlaying();
  }

  void showWinNotice(std::function<void()> onHide) override {
    Framework::fStarling()->clock().delayCall(1, std::move(onHide));
  }
  std::shared_ptr<Node> goalIcon(std::string_view) override { return _icon; }
  Container& flightLayer() override { return *_overlay; }

  LevelFixture game;
  GameViewConfig views;

 private:
  Device& _device;
  ActionViewProcessor* _processor = nullptr;
  std::shared_ptr<Container> _board, _overlay;
  std::shared_ptr<Node> _icon;
};

}  // namespace ravelo
