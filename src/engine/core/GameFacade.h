#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace ravelo {

// Where the player is: GameState names the places. "" until the hub has opened.
class GameModel {
 public:
  const std::string& state() const { return _state; }
  void setState(std::string_view state);
  void reset() { _state.clear(); }

 private:
  std::string _state;
};

// Holds the one GameModel of the run.
class GameFacade {
 public:
  using PlaceListener = std::function<void(std::string_view place)>;

  static void initialize();
  static void finalize();
  static GameModel* model();  // none before initialize

  // Is told the place at every change of screens, also when it stays the same: promotions wait for it.
  static void setPlaceListener(PlaceListener listener);

 private:
  friend class GameModel;

  std::optional<GameModel> _model;
  PlaceListener _onPlace;
};

}  // namespace ravelo
