/*
 * Shows one tutorial step as a panel with text, icon and button, and works out where it hides
 * least of what the player should see. The constructor fills in the text, then the icon, then
 * stretches the paper, and each step measures what the one before has left. The purring loop
 * starts there too and runs until fallSilent() or dispose(). placeBeside() moves nothing: it
 * returns a position, and hiddenArea() supplies the main part of each candidate's cost.
 */
#include "screens/tutorial/TutorialPanelSB.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

#include "engine/core/Framework.h"
#include "engine/locale/Locale.h"
#include "platform/assets/AssetManager.h"
#include "platform/controls/Button.h"
#include "platform/display/Image.h"
#include "platform/text/TextField.h"
#include "screens/tutorial/TutorialConfig.h"
#include "ui/dialogs/UIContainerSB.h"
#include "ui/sound/SoundManager.h"
#include "ui/sound/SoundNames.h"

namespace ravelo {

// The step is held by reference and read again in placeBeside(), so it has to outlive the panel.
TutorialPanelSB::TutorialPanelSB(const TutorialStep& step, std::function<void()> onNext)
    : UISpriteSB("tutorial_panel"), _step(step), _onNext(std::move(onNext)) {
  const auto next = getDialogElement("btn_next");
  next->setVisible(step.isNextBtn());
  next->addEventListener(Button::TRIGGERED, listener([this](const Event&) { _onNext(); }));
  setText(step.textKey);
  addIcon(step.icon);
  stretch();
  if (step.isNextBtn()) UIContainerSB::animationButton(*next);
  _isPurring = true;
  SoundManager::play(SoundManager::COLLECTION_SOUNDS, SoundNames::PURRING_CAT,
                     {.instance = SoundNames::PURRING_CAT, .loop = SoundManager::ENDLESS});
}

// Once: by the time that she is gone, the next one may purr.
void TutorialPanelSB::fallSilent() {
  // The loop is stopped by a name that all these panels share, so a second stop from dispose()
  // could silence a later panel.
  if (std::exchange(_isPurring, false))
    SoundManager::stop(SoundManager::COLLECTION_SOUNDS, SoundNames::PURRING_CAT, SoundNames::PURRING_CAT);
}

void TutorialPanelSB::dispose() {
  fallSilent();
  UISpriteSB::dispose();
}

// Long texts grow downwards, short ones keep their place.
void TutorialPanelSB::setText(std::string_view token) {
  const auto text = getDialogElement<TextField>("text");
  const double height = text->height();
  text->setAutoScale(false);
  text->setAutoSize(TextField::AutoSize::VERTICAL);
  Locale::applyText(*text, Locale::T(token));
  // The layout's height is the least: in a field of 80, a text of 120 keeps its 120, and one of 50
  // gets a fixed 80 again.
  if (text->height() >= height) return;
  text->setAutoSize(TextField::AutoSize::NONE);
  text->setHeight(height);
}

void TutorialPanelSB::addIcon(std::string_view texture) {
  const auto holder = getDialogElement<Container>("icon");
  // A grown text pushes the holder down, also when no picture follows, because stretch() measures
  // the holder either way.
  holder->setY(std::max(holder->y(), getDialogElement("text")->bounds().bottom()));
  const auto picture = texture.empty() ? nullptr : Framework::assetManager().getTexture(texture);
  if (!picture) return;
  const auto icon = holder->addChild(std::make_shared<Image>(picture));
  icon->alignPivot(HorizontalAlign::CENTER, VerticalAlign::TOP);
  icon->setGlow(0x4B43A8, 6);  // as on the board: ice brings the board's corners with it
}

// The paper reaches below everything on it, and the button hangs on its lower edge.
void TutorialPanelSB::stretch() {
  constexpr double BELOW_ICON = 24, BELOW_TEXT = 4;
  const auto paper = getDialogElement("tutorial_scale_bg"), icon = getDialogElement("icon"),
             next = getDialogElement("btn_next");
  double height = icon->y() + icon->height() - paper->y() + BELOW_ICON;
  // The text has to end 4 above the button. With paper 200, text bottom 190 and button top 180
  // this gives 214, and both paper and button go down by 14.
  if (next->isVisible())
    height = std::max(height, paper->height() + getDialogElement("text")->bounds().bottom() -
                                  next->bounds().y + BELOW_TEXT);
  const double more = height - paper->height();
  if (more <= 0) return;
  paper->setHeight(height);
  next->setY(next->y() + more);
}

Point TutorialPanelSB::placeBeside(const std::vector<Rectangle>& places, double roomWidth,
                                   double roomHeight) const {
  constexpr double MARGIN = 2;
  const Rectangle own = boundsUnder({});
  // Alignments of 0 to 1 spread over the free room. With room 800, width 300 and own.x -150, the
  // middle is 2 + 496 * 0.5 + 150 = 400, so the panel covers 250 to 550.
  const auto placeAt = [&](double hAlign, double vAlign) {
    return Point{MARGIN + (roomWidth - own.width - 2 * MARGIN) * hAlign - own.x,
                 MARGIN + (roomHeight - own.height - 2 * MARGIN) * vAlign - own.y};
  };
  const Point wanted = placeAt(_step.hAlign, _step.vAlign);
  Point best = wanted;
  // The wanted place pays for no distance, so when it hides nothing no other can be cheaper.
  double lowest = hiddenArea(places, wanted);
  for (const double hAlign : {0.5, 0.0, 1.0})
    for (const double vAlign : {0.0, 0.25, 0.5, 0.75, 1.0}) {
      const Point place = placeAt(hAlign, vAlign), way = place - wanted;
      // A hidden unit of area weighs as much as 10 units of distance: a free place 120 away wins
      // once the wanted one hides more than 12.
      const double cost = hiddenArea(places, place) + std::hypot(way.x, way.y);
      if (cost >= lowest) continue;
      lowest = cost;
      best = place;
    }
  return best;
}

double TutorialPanelSB::hiddenArea(const std::vector<Rectangle>& places, Point place) const {
  constexpr double WORSE_THAN_A_WAY = 10;
  double area = 0;
  // Measured part by part, so the gaps between visible parts may lie over a place at no cost.
  for (const auto& part : MC()->children()) {
    if (!part->isVisible()) continue;
    Rectangle bounds = part->bounds();
    bounds.x += place.x;
    bounds.y += place.y;
    for (const Rectangle& taken : places) {
      const Rectangle hidden = taken.intersection(bounds);
      area += hidden.width * hidden.height;
    }
  }
  return area * WORSE_THAN_A_WAY;
}

}  // namespace ravelo
