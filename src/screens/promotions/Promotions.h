#pragma once

#include <string_view>

// Offers and calls to action that open by themselves. Which one comes, and whether, is PromoManager's choice.
namespace ravelo::Promotions {

// Once, when dialogs can open.
void begin();

// The player has come to the map for the first time in this run. Waits for the prices.
void showAtLogin();

// Closes the window that asks for a like, and the page's button with it.
void hideLike();

// The limited offer that runs the longest. Its code is "" if none runs.
struct Deal {
  std::string_view code;
  int timeLeft = 0;  // seconds
};
Deal runningDeal();

}  // namespace ravelo::Promotions
