#include "engine/core/CommonVariables.h"

#include "engine/core/Run.h"
#include "engine/settings/Settings.h"

namespace ravelo {

namespace {

CommonVariables& self() {
  return Run::get<CommonVariables>();
}

}  // namespace

CommonVariables::CommonVariables() {
  for (auto* table : {&_levels, &_powerUps, &_items, &_viralRequestCodes, &_messages, &_giftDescriptions,
                      &_promo, &_locations, &_worlds})
    *table = Value::map();
}

void CommonVariables::initializeVariables() {
  const auto& data = Settings::GAME_DATA();
  const auto table = [&](std::string_view name) { return data.has(name) ? data[name] : Value(nullptr); };
  Levels() = table("levels");
  PowerUps() = table("powerUps");
  Items() = table("items");
  ViralRequestCodes() = table("viralRequestCodes");
  Messages() = table("messages");
  GiftDescriptions() = table("giftDescriptions");
  Promo() = table("promos");
  Locations() = table("locations");
  Worlds() = table("worlds");
}

Value& CommonVariables::Levels() {
  return self()._levels;
}
Value& CommonVariables::PowerUps() {
  return self()._powerUps;
}
Value& CommonVariables::Items() {
  return self()._items;
}
Value& CommonVariables::ViralRequestCodes() {
  return self()._viralRequestCodes;
}
Value& CommonVariables::Messages() {
  return self()._messages;
}
Value& CommonVariables::GiftDescriptions() {
  return self()._giftDescriptions;
}
Value& CommonVariables::Promo() {
  return self()._promo;
}
Value& CommonVariables::Locations() {
  return self()._locations;
}
Value& CommonVariables::Worlds() {
  return self()._worlds;
}

}  // namespace ravelo
