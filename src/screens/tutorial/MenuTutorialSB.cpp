#include "screens/tutorial/MenuTutorialSB.h"

#include <memory>
#include <set>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "platform/display/Quad.h"
#include "platform/figures/Figure.h"
#include "platform/time/FrameClock.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

namespace {

constexpr double SHADE = 0.8, SHADE_SECONDS = 0.3;  // as in a cinema

struct SeenFilms {
  std::set<std::string, std::less<>> names;  // in this run
};

}  // namespace

void MenuTutorialSB::initialize() {
  setText("bottom_panel|txt_desc", Locale::T(_text));
  onClick("bottom_panel|btn_next", &MenuTutorialSB::hide).setEnabled(false);
  _film = SBuilder::buildFigure(_name);
  if (_film) getDialogElement<Container>("top_panel")->addChild(_film);
}

void MenuTutorialSB::onShowCompleted() {
  frames().tween(*dialog()->modalFon(), SHADE_SECONDS)->to(Property::ALPHA, SHADE);
  if (_film) {
    _film->addEventListener(Figure::COMPLETE, listener(&MenuTutorialSB::onSeen));
    _film->play(_name, true);
  }
  if (!_film || Run::get<SeenFilms>().names.contains(_name)) onSeen();
}

void MenuTutorialSB::onSeen() {
  Run::get<SeenFilms>().names.insert(_name);
  SBButton& next = *button("bottom_panel|btn_next");
  if (next.isEnabled()) return;
  next.setEnabled(true);
  animationButton(*next.container());
}

}  // namespace ravelo
