#include <string>

#include "account/billing/DepositsList.h"
#include "account/player/FwUser.h"
#include "account/shop/ItemsPackData.h"
#include "base/Json.h"
#include "engine/ServerRun.h"
#include "engine/TestRun.h"
#include "engine/core/Framework.h"
#include "engine/events/FwEventType.h"
#include "engine/settings/Settings.h"
#include "engine/setup/Urls.h"

namespace ravelo {

namespace {

using ProductsTest = TestRun;

Product read(std::string_view record) {
  return Product(Json::parse(record));
}
std::string codes(std::string_view group, std::string_view type) {
  std::string codes;
  for (const auto& product : DepositsList::getListByGroupAndType(group, type))
    codes += product->code + " ";
  return codes;
}

TEST_F(ProductsTest, APackTellsWhatItHolds) {
  EXPECT_EQ(read(R"({"type": "coins", "code": "c", "data": {"coins": {"amount": 15}}})").total, 15);

  const auto pack = read(R"({"type": "pack", "amount": 0, "data": {"coins": {"amount": 15}, "other": 1,
                             "boosters": {"gb_pick": 3, "unlimited_lives": "2"}}})");
  EXPECT_EQ(pack.coins(), 15);
  ASSERT_EQ(pack.products().size(), 2U);
  EXPECT_EQ(pack.products()[1].total, 5);
  EXPECT_EQ(pack.products()[1].notRandom()[1].first, "unlimited_lives");
  EXPECT_EQ(pack.products()[1].notRandom()[1].second.amount, 2);

  const auto random = read(R"({"type": "boosters", "data": {"boosters": {"amount": 4}}})");
  EXPECT_EQ(random.total, 4);
  EXPECT_TRUE(random.notRandom().empty());
}

TEST_F(ProductsTest, PricesFollowTheCurrency) {
  auto product =
      read(R"({"type": "pack", "price": 37, "currency": "BASE_A", "tier": {"USD": "1.99", "RUB": "37"},
                          "title": {"en": "Coins"}})");
  EXPECT_EQ(product.priceString(), "37 RUB");
  EXPECT_EQ(product.priceStringOld(), "37 RUB");
  EXPECT_EQ(product.priceUSD(), 1.99);
  product.setPriceString("€ 2");
  product.setCurrency("EUR");  // has no price in it
  EXPECT_EQ(product.priceString(), "€ 2");
  product.setCurrency("USD");
  EXPECT_EQ(product.priceString(), "1.99 USD");
  EXPECT_EQ(product.getTitle("ru"), "Coins");
  EXPECT_EQ(product.getDescription(), "No description");
}

TEST_F(ProductsTest, TheCatalogueIsSortedAsShopsShowIt) {
  DepositsList::saveDepositsList(Json::parse(R"({
    "1": {"type": "coins", "group": "g", "code": "a1"}, "2": {"type": "coins", "group": "g", "code": "a2"},
    "3": {"type": "coins", "group": "g", "code": "a10"},
    "4": {"type": "pack", "group": "g", "code": "p2"}, "5": {"type": "pack", "group": "g", "code": "p10"},
    "6": {"type": "boosters", "group": "g", "code": "dear", "priceCoins": 9},
    "7": {"type": "boosters", "group": "g", "code": "cheap", "priceCoins": 3},
    "8": {"type": "house", "group": "g", "code": "x"}, "9": {"type": "pack"}, "10": null})"));
  EXPECT_EQ(codes("g", "coins"), "a2 a10 a1 ");
  EXPECT_EQ(codes("g", "pack"), "p10 p2 ");
  EXPECT_EQ(codes("g", "boosters"), "cheap dear ");
  EXPECT_EQ(codes("nothing", "pack"), "");
  EXPECT_FALSE(DepositsList::getProductByCode("x"));
}

TEST_F(ProductsTest, PacksForALostLevelTellWhatTheyHold) {
  DepositsList::saveDepositsList(Json::parse(R"([
    {"type": "boosters", "group": "prefail_pack", "code": "prefail_pack_0",
     "data": {"boosters": {"extra_moves_5": {"amount": 1}, "pfb_bomb": {"amount": 1}}, "other": {"pfb_bomb": {"amount": 3}}}},
    {"type": "boosters", "group": "prefail_pack", "code": "prefail_pack_1", "data": {}},
    {"type": "boosters", "group": "g", "code": "other", "data": {"boosters": {"gb_pick": 1}}}])"));
  EXPECT_EQ(ItemsPackData::lengthPack(), 2);
  const auto rows = ItemsPackData::getPackItemsByName("prefail_pack_0");
  ASSERT_EQ(rows.size(), 2U);
  EXPECT_EQ(rows[1].type, "pfb_bomb");
  EXPECT_EQ(rows[1].data["amount"], Value(3));
  for (const auto* empty : {"prefail_pack_1", "other", "nothing"})
    EXPECT_TRUE(ItemsPackData::getPackItemsByName(empty).empty()) << empty;
}

TEST_F(ProductsTest, ANewCurrencyIsAnnounced) {
  struct Shop : Lifetime {
    void update() { ++updates; }
    int updates = 0;
  } shop;
  DepositsList::saveDepositsList(Json::parse(
      R"([{"type": "pack", "code": "p", "price": 1, "currency": "USD", "tier": {"USD": 1, "EUR": 2}}])"));
  Framework::addEventListener(FwEventType::DEPOSITS_LOADED_AND_UPDATED, shop.listener(&Shop::update));
  DepositsList::init();
  EXPECT_TRUE(DepositsList::loaded());
  Framework::user().CurrencyCode = "EUR";
  EXPECT_EQ(shop.updates, 2);
  EXPECT_EQ(DepositsList::getProductByCode("p")->price(), 2);
}

TEST_F(ServerRun, AGameWithoutACatalogueAsksItsServer) {
  Settings::setSetting("PROTO", "");
  Settings::setSetting("HTTP_SERVER", address);
  Settings::setSetting("HTTP_SERVER_PATH", "");
  Urls::setUrls();
  answerWith(pack(R"({"depositsList": [{"type": "pack", "code": "p", "price": 1}]})"));
  DepositsList::init();
  EXPECT_FALSE(DepositsList::loaded());
  ASSERT_TRUE(happens([] { return DepositsList::loaded(); }));
  EXPECT_TRUE(DepositsList::getProductByCode("p"));
}

}  // namespace

}  // namespace ravelo
