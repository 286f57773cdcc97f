#include "screens/tutorial/MenuTutorialSB.h"

#include <memory>
#include <set>

#include "engine/core/Framework.h"
#include "engine/core/Run.h"
#include "engine/locale/Locale.h"
#include "platform/display/Layer.h"
#include "platform/display/Quad.h"
#include "platform/figures/Figure.h"
#include "ui/scene/SceneElementStarling.h"

namespace ravelo {

namespace {

constexpr double SHADE = 0.8, SHADE_SECONDS = 0.3;  // as in a cinema

struct SeenFilms {
  std::set<std::string, std::less<>> names;  // in this run
};

}  // namespace

void MenuTutorialSB::onShowCompleted() {
  Framework::fStarling()->clock().tween(*dialog()->modalFon(), SHADE_SECONDS)->to(Property::ALPHA, SHADE);
}

void MenuTutorialSB::initialize() {
  setText("bottom_panel|txt_desc", Locale::T(_text));
  onClick("bottom_panel|btn_next", &MenuTutorialSB::hide).setEnabled(false);

  const auto film = SBuilder::buildFigure(_film);
  if (film) {
    getDialogElement<Container>("top_panel")->addChild(film);
    film->addEventListener(Figure::COMPLETE, listener(&MenuTutorialSB::onSeen));
    film->play(_film, true);
  }
  if (!film || Run::get<SeenFilms>().names.contains(_film)) onSeen();
}

void MenuTutorialSB::onSeen() {
  Run::get<SeenFilms>().names.insert(_film);
  SBButton& next = *button("bottom_panel|btn_next");
  if (next.isEnabled()) return;
  next.setEnabled(true);
  animationButton(*next.container());
}

}  // namespace ravelo
