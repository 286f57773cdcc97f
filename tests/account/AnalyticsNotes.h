#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "account/analytics/AnalyticsManager.h"

namespace ravelo {

// A service that notes what it is told. It belongs to the run.
class AnalyticsNotes : public IAnalyticsWrapper {
 public:
  static AnalyticsNotes& take() {
    auto notes = std::make_unique<AnalyticsNotes>();
    auto& taken = *notes;
    AnalyticsManager::addListener(std::move(notes));
    return taken;
  }

  std::vector<std::string> reports;
  Value profile;

  void setUserData(const Value& player) override {
    profile = player;
    reports.push_back("user");
  }
  void sendInstallComplete(const Value&) override { reports.push_back("install"); }
  void sendFirstLoadComplete(int seconds) override {
    reports.push_back("first load " + std::to_string(seconds));
  }
  void sendFirstSessionComplete(double minutes) override {
    reports.push_back("first session " + Value(minutes).toText());
  }
  void sendStartLevel(const LevelRecord&) override { reports.push_back("started"); }
  void sendOutOfMoves(const LevelRecord&, const FailData&, int) override {
    reports.push_back("out of moves");
  }
  void sendAchievedLevel(const LevelRecord&) override { reports.push_back("achieved"); }
  void sendWinLevel(const LevelRecord&) override { reports.push_back("won"); }
  void sendLoseLevel(const LevelRecord&, const FailData&, bool surrender) override {
    reports.push_back(surrender ? "surrendered" : "lost");
  }
  void sendBuyDone(const Product&) override { reports.push_back("paid"); }
  void sendSpentCredits(const Product&) override { reports.push_back("bought"); }
  void sendUseBooster(const FwUserItem&) override { reports.push_back("used"); }
};

}  // namespace ravelo
