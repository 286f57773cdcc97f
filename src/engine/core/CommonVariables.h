#pragma once

#include "base/Value.h"
#include "engine/core/Run.h"

namespace ravelo {

class Application;
class Inbox;

// The tables of the game data, as everybody reads them, and the player's inbox. Empty maps until the start-up
// has the data; null where the data lack a table.
class CommonVariables {
 public:
  CommonVariables();

  // Takes the tables over from the settings.
  static void initializeVariables();

  // The application object: the player's account, and calls to the game server. It stands in
  // account/server/Application.h, which whoever calls it includes; the inbox in account/mail/Inbox.h.
  template <class App = Application>
  static App& MainApp() {
    return Run::get<App>();
  }
  template <class Mails = Inbox>
  static Mails& UsersMessages() {
    return Run::get<Mails>();
  }

  static Value& Levels();
  static Value& PowerUps();
  static Value& Items();
  static Value& ViralRequestCodes();
  static Value& Messages();
  static Value& GiftDescriptions();
  static Value& Promo();  // by code; every list of promotions from the server replaces it
  static Value& Locations();
  static Value& Worlds();

 private:
  Value _levels, _powerUps, _items, _viralRequestCodes, _messages, _giftDescriptions, _promo, _locations,
      _worlds;
};

}  // namespace ravelo
