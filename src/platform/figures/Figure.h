#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "platform/display/Container.h"
#include "platform/figures/FigureScript.h"
#include "platform/time/Animatable.h"

namespace ravelo {

class LayoutBuilder;
class LayoutMediator;

// A figure of parts that turn round joints: an animal that waves, a short film.
//
//   const auto cat = holder.addChild(Figure::make("cat", builder, assets, report));
//   cat->play("five");             // at once
//   cat->queue("idle_side", true); // then, for ever
//
// It moves while it is on the screen. Its animations begin from however it stands, so they may cut each other
// off at any moment.
class Figure : public Container, public Animatable {
 public:
  // Raised each time an animation has come to its end, a looping one after every pass.
  static constexpr std::string_view COMPLETE = "complete";

  // None if there is no such figure. Mistakes in its document are reported and leave the rest standing.
  static std::shared_ptr<Figure> make(std::string_view name, LayoutBuilder& builder, LayoutMediator& assets,
                                      const FigureScript::Report& report);
  Figure(const std::shared_ptr<Container>& body, FigureScript script);

  // Names that it doesn't know change nothing.
  void play(std::string_view animation, bool loop = false);
  // Behind all that was asked for. A looping animation ends its pass and gives way.
  void queue(std::string_view animation, bool loop = false);

  // Dresses it: a skin of its document shows other pictures in place of some. "", or a name that it doesn't
  // know, is its own skin.
  void changeSkin(std::string_view skin);

  // It may move in larger steps than the screen does, like a drawn one.
  void setChangesPerSecond(double changes) { _step = 1 / changes; }

  void advanceTime(double seconds) override;
  void dispose() override;

 private:
  struct Turn {
    const FigureAnimation* animation;
    bool loop;
  };

  void enterStage();
  void leaveStage() { removeFromClock(); }
  void begin(const Turn& turn);
  bool endPass();  // false: nothing follows
  void take(double time);
  void show();
  void add(const FigureAnimation& layer);
  void place(const FigurePart& part, const double* look) const;
  std::shared_ptr<const Texture> dressed(const std::shared_ptr<const Texture>& picture) const;
  void dress(Container& parts, const FigureScript::Skin* old) const;

  const FigureScript _script;
  const FigureScript::Skin* _skin = nullptr;
  std::vector<double> _values, _start, _look;  // by channel: now, when the animation began, with its layers
  std::vector<Turn> _queue;
  Turn _turn{};  // what plays, or has played last
  bool _isPlaying = false;
  double _time = 0;  // since the turn began
  double _age = 0;
  double _step = 0, _waited = 0;
};

}  // namespace ravelo
