#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/promotions/PromoManager.h"
#include "base/Date.h"
#include "base/Json.h"
#include "engine/ServerRun.h"
#include "engine/core/CommonVariables.h"
#include "engine/core/Framework.h"
#include "engine/core/GameFacade.h"
#include "engine/events/FwEventType.h"
#include "engine/events/GameState.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"
#include "engine/transport/Time.h"

namespace ravelo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;

// A server that lists promotions but forgets what was shown: the game has to remember by itself.
struct PromotionsTest : ServerRun {
  PromotionsTest() {
    GameFacade::initialize();
    GameFacade::model()->setState(GameState::LOBBY);
    Framework::user().setLevel(10);
  }
  // Each is shown by noting its code.
  void begin(const char* list) {
    CommonVariables::Promo() = Json::parse(list);
    PromoManager::Promos promos;
    for (const std::string code : {"super_deal", "invite", "news"})
      promos[code] = {.showPromo = [this, code] { shown.push_back(code); },
                      .destruct = [this, code] { gone.push_back(code); }};
    PromoManager::initPromos(promos);
  }
  void wait(std::int64_t seconds) { device->handClock()->advance(seconds * 1000); }

  std::vector<std::string> shown, gone;
};

TEST_F(PromotionsTest, AWeekOfPlay) {
  begin(
      R"=({"super_deal": {"id": "1", "levels_interval": "[8,~)", "place_to_show": "login,lobby", "priority": 2,
                      "show_period": "48", "active_interval": 7200},
             "invite": {"id": 2, "place_to_show": "lobby,round_end", "priority": 1, "show_period": 24}})=");
  // The player looks at the map every ten minutes, for two hours a day, and loses a level in between.
  std::vector<std::string> diary;
  for (int day = 1; day <= 7; ++day) {
    for (int look = 0; look < 12; ++look) {
      for (const auto place : {PromoManager::PLACE_LOBBY, PromoManager::PLACE_ROUND_END}) {
        GameFacade::model()->setState(GameState::GAME);
        EXPECT_EQ(PromoManager::showNextPromo(place), "") << "over a level";
        GameFacade::model()->setState(GameState::LOBBY);
        if (const auto code = PromoManager::showNextPromo(place); !code.empty())
          diary.push_back(std::to_string(day) + " " + code + " " + std::string(place));
        wait(5 * MINUTE);
      }
    }
    wait(DAY - 2 * HOUR);
  }
  EXPECT_THAT(diary,
              ElementsAre("1 super_deal lobby", "2 invite lobby", "3 super_deal lobby", "4 invite lobby",
                          "5 super_deal lobby", "6 invite lobby", "7 super_deal lobby"));
}

TEST_F(PromotionsTest, ALimitedOfferKeepsOthersAwayWhileItRuns) {
  begin(R"({"news": {"place_to_show": "lobby", "priority": 3, "show_period": 24, "active_interval": 7200},
            "invite": {"place_to_show": "lobby,purchase_failed"}})");
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "news");
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "");
  EXPECT_EQ(PromoManager::showNextPromo("purchase_failed"), "");
  wait(2 * HOUR + 1);
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "invite");
}

TEST_F(PromotionsTest, OneMayBeShownAtAnyPlaceButNotAgainstItsRules) {
  begin(R"=({"super_deal": {"id": 7, "place_to_show": "login"}, "invite": {"levels_interval": "[11,~)"}})=");
  EXPECT_TRUE(PromoManager::showPromo("super_deal"));
  EXPECT_TRUE(PromoManager::showPromo("super_deal")) << "it needn't rest";
  EXPECT_FALSE(PromoManager::showPromo("invite"));
  EXPECT_FALSE(PromoManager::showPromo("news")) << "the server doesn't list it";
  EXPECT_THAT(shown, ElementsAre("super_deal", "super_deal"));
  EXPECT_EQ(PromoManager::getPromoInstanceById(7), PromoManager::getPromoInstanceByCode("super_deal"));
  EXPECT_FALSE(PromoManager::isPromoActive("news"));
}

TEST_F(PromotionsTest, AfterAPurchaseInALevelOneComesOnTheMap) {
  begin(
      R"({"super_deal": {"place_to_show": "purchase_dismissed"}, "invite": {"place_to_show": "lobby", "priority": 3}})");
  GameFacade::model()->setState(GameState::GAME);
  Framework::dispatchEventWith(FwEventType::BILLING_REQUEST_BUY_DISMISSED);
  EXPECT_THAT(shown, IsEmpty());
  GameFacade::model()->setState(GameState::LOBBY);
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "super_deal");
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "invite");
}

TEST_F(PromotionsTest, AClockTurnedBackGivesNothing) {
  begin(R"({"super_deal": {"place_to_show": "lobby", "show_period": 24, "active_interval": 3600}})");
  auto& clock = *device->handClock();
  const auto now = clock.unixMilliseconds();
  ASSERT_EQ(PromoManager::showNextPromo("lobby"), "super_deal");
  EXPECT_EQ(PromoManager::timeLeft("super_deal"), 3600);
  clock.setUnixMilliseconds(now - 5 * 1000);  // the server's clock is a little ahead
  EXPECT_EQ(PromoManager::timeLeft("super_deal"), 3600);
  clock.setUnixMilliseconds(now - std::int64_t{30} * DAY * 1000);
  EXPECT_EQ(PromoManager::timeLeft("super_deal"), 0);
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "");
  clock.setUnixMilliseconds(now + std::int64_t{HOUR} * 1000 + 1000);
  EXPECT_EQ(PromoManager::timeLeft("super_deal"), 0);
}

TEST_F(PromotionsTest, ALimitedOfferThatNobodyHasSeenIsDue) {
  device->handClock()->setUnixMilliseconds(HOUR * 1000);  // a clock that begins in 1970
  PromoData deal("super_deal"), news("news");
  deal.update(Json::parse(R"({"place_to_show": "lobby", "show_period": 48, "active_interval": 7200})"));
  news.update(Json::parse(R"({"place_to_show": "lobby", "show_period": 48})"));
  EXPECT_TRUE(deal.isDue("lobby"));
  EXPECT_FALSE(news.isDue("lobby"));
}

TEST_F(PromotionsTest, RulesSayWhoSeesOneWhereAndWhen) {
  Framework::user().PromosHistory =
      Json::parse(R"({"invite": {"completeCount": "2"}, "news": {"dontShowAgain": 1}})");
  const struct {
    const char* rules;
    bool isDue;
  } cases[] = {
      {R"({})", true},
      {R"=({"levels_interval": "[10,11)"})=", true},
      {R"=({"levels_interval": "(10,~)"})=", false},
      {R"=({"levels_interval": "[1,10)"})=", false},
      {R"({"levels_interval": "[1,10]"})", true},
      {R"({"place_to_show": "login,round_end"})", false},
      {R"({"audience": "active_payer"})", false},
      {R"({"audience": "active_payer,not_payer"})", true},
      {R"({"weekdays": "7"})", false},
      {R"({"show_period": "often"})", true},
      {R"({"max_complete_count": 0})", true},  // never seen so far
  };
  for (const auto& [rules, isDue] : cases) {
    PromoData promo("super_deal");
    promo.update(Json::parse(R"({"place_to_show": "lobby"})"));
    EXPECT_TRUE(promo.update(Json::parse(rules)));
    EXPECT_EQ(promo.isDue("lobby"), isDue) << rules;
  }
  PromoData today("super_deal");
  today.weekdays = {std::to_string(Date::localParts(Time::serverUnixTime() * 1000).weekday)};
  EXPECT_TRUE(today.checkWeekdaysCondition());
  PromoData invite("invite"), news("news");
  invite.update(Json::parse(R"({"place_to_show": "lobby", "max_complete_count": 2})"));
  news.update(Json::parse(R"({"place_to_show": "lobby"})"));
  EXPECT_FALSE(invite.isDue("lobby"));
  EXPECT_FALSE(news.isDue("lobby"));
  EXPECT_FALSE(news.update(Json::parse(R"({"levels_interval": "8", "place_to_show": "login"})")));
}

TEST_F(PromotionsTest, TheFirstOfTheMapStaysAwayFromItsRivals) {
  begin(R"({"super_deal": {"id": 1, "place_to_show": "lobby", "incompatibility": "7,3"},
            "invite": {"id": 2, "place_to_show": "lobby", "priority": 1, "event_banner": "friends"},
            "news": {"id": 3, "type": "monetized", "place_to_show": "lobby", "priority": 3}})");
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "invite") << "no prices are known yet";
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "");
  EXPECT_THAT(PromoManager::eventBanners(), ElementsAre("invite"));
  wait(15 * MINUTE);
  EXPECT_EQ(PromoManager::showNextPromo("lobby"), "invite");
}

TEST_F(PromotionsTest, OnlyAListOfPromotionsReplacesTheList) {
  Settings::setSetting("PROTO", "");
  Settings::setSetting("HTTP_SERVER", address);
  Settings::setSetting("HTTP_SERVER_PATH", "");
  Urls::setUrls();
  begin(R"({"super_deal": {"place_to_show": "lobby"}, "invite": {"place_to_show": "login"}})");
  const auto load = [this](const std::string& answer) {
    const auto before = allAsked().size();
    answerWith(pack(answer.c_str()));
    PromoManager::loadPromos();
    EXPECT_TRUE(happens([&] { return allAsked().size() > before; }));
    turns(50);
  };
  for (const auto* answer : {R"({"error": "no such player"})", R"({"success": 0})", R"("<html>")", "null",
                             "7", R"([{"place_to_show": "lobby"}])"})
    load(answer);
  EXPECT_THAT(gone, IsEmpty());
  EXPECT_THAT(shown, IsEmpty());

  PromoManager::setPlace("login");
  load("null");
  EXPECT_TRUE(happens([this] { return !shown.empty(); }));
  EXPECT_THAT(shown, ElementsAre("invite")) << "the old list goes on";
  shown.clear();

  PromoManager::setPlace("lobby");
  load(R"({"super_deal": {"place_to_show": "lobby"}, "unknown": {}, "news": null, "invite": "soon"})");
  EXPECT_TRUE(happens([this] { return !shown.empty(); }));
  EXPECT_THAT(gone, ElementsAre("invite"));
  EXPECT_THAT(shown, ElementsAre("super_deal"));
  for (const std::string code : {"news", "invite"})
    EXPECT_THAT(Debug::getAllLog(), HasSubstr("PromoManager.updatePromos [" + code + "]"));
}

}  // namespace
}  // namespace ravelo
