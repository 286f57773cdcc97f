#pragma once

#include <gtest/gtest.h>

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
class AnimatedGame : public GameScreenHooks, public Lifetime {
 public:
  static constexpr int BOARD_X = 352, BOARD_Y = 72;

  AnimatedGame(Device& device, std::vector<std::string_view> rows) : game(std::move(rows)), _device(device) {
    game.bus.addEventListener<&AnimatedGame::onEndMove>(Match3EventType::END_MOVE, *this);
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

  // The screen shows what the rules have on the board, and no drop twice.
  void expectSameDrops() {
    int count = 0;
    for (const CellModel& cell : game.field().cells()) {
      const auto view = views.field().getItemFromCell(cell.x, cell.y);
      ASSERT_EQ(view != nullptr, cell.item != nullptr) << cell.x << "x" << cell.y;
      if (!view) continue;
      ++count;
      ASSERT_TRUE(view->isEqualWithData(cell.item->getFieldObjectData()))
          << cell.x << "x" << cell.y << ": " << nameOf(view->color()) << " " << nameOf(view->type())
          << " for a " << nameOf(cell.item->color) << " " << nameOf(cell.item->type);
      ASSERT_EQ(view->x(), cell.x * CELL_SIZE);
      ASSERT_EQ(view->y(), cell.y * CELL_SIZE);
      ASSERT_EQ(view->alpha(), 1);
    }
    ASSERT_EQ(views.field().getLayerByZOrder(traits(ObjectType::DEFAULT).zLayer).childCount(), count);
  }

  void showWinNotice(std::function<void()> onHide) override { frames().delayCall(1, std::move(onHide)); }
  std::shared_ptr<Node> goalIcon(std::string_view) override { return _icon; }
  Container& flightLayer() override { return *_overlay; }

  LevelFixture game;
  GameViewConfig views;

 private:
  // The player may act now: nothing may be on its way.
  void onEndMove(const Match3Event&) { EXPECT_FALSE(isPlaying()); }

  Device& _device;
  ActionViewProcessor* _processor = nullptr;
  std::shared_ptr<Container> _board, _overlay;
  std::shared_ptr<Node> _icon;
};

}  // namespace ravelo
