#include <gmock/gmock.h>

#include <algorithm>
#include <stdexcept>
#include <string>

#include "engine/ServerRun.h"
#include "engine/log/Debug.h"
#include "engine/settings/Settings.h"
#include "engine/transport/Exception.h"
#include "platform/native/ErrorStack.h"
#include "platform/text/Fonts.h"

namespace ravelo {

namespace {

using testing::AllOf;
using testing::HasSubstr;

struct ExceptionTest : ServerRun {
  ExceptionTest() {
    answerWith("");
    Settings::setSetting("PROTO", "");
    Settings::setSetting("HTTP_SERVER", address);
    Settings::setSetting("HTTP_SERVER_PATH", "");
    Exception::onServerKnown();
  }
};

[[gnu::noinline]] void fail(int depth) {
  if (depth == 0) throw std::out_of_range("No such level");
  fail(depth - 1);
  Debug::log("after");  // so that the call above is none in place of this one
}

std::ptrdiff_t callsTo(int depth) {
  try {
    fail(depth);
  } catch (const std::exception& error) {
    const auto stack = stackOf(error);
    EXPECT_EQ(stackOf(std::runtime_error("another one")), "");
    return std::ranges::count(stack, '\n');
  }
  return 0;
}

TEST_F(ExceptionTest, ACaughtErrorTellsWhereItWasThrown) {
  EXPECT_GT(callsTo(0), 3);
  EXPECT_EQ(callsTo(5), callsTo(0) + 5);
}

TEST_F(ExceptionTest, WhatNobodyHasCaughtIsReportedWithItsStack) {
  device->setUncaughtHandler(Framework::uncaughtErrorHandler);
  device->timers().callAfter(0, alive([] { fail(3); }));
  ASSERT_TRUE(happens([&] { return !allAsked().empty(); }));
  EXPECT_THAT(allAsked()[0].body,
              AllOf(HasSubstr("type=uncaught&definition=No%20such%20level&e=engine_tests%2B0x")));
  EXPECT_THAT(Debug::getAllLog("\n"), AllOf(HasSubstr(" MANUALLY GENERATED EXCEPTION "),
                                            HasSubstr("\nERROR:\n"), HasSubstr("\n\"engine_tests+0x")));
}

TEST_F(ExceptionTest, ATypefaceThatNobodyKnowsIsReported) {
  Framework::fonts().find("Comic", false);
  ASSERT_TRUE(happens([&] { return !allAsked().empty(); }));
  EXPECT_THAT(allAsked()[0].body, HasSubstr("type=fonts&definition=FontManager%20can%20not%20found%20font"));
}

TEST_F(ExceptionTest, ACaughtErrorIsReportedAsOneOfTheProgram) {
  try {
    fail(0);
  } catch (const std::exception& error) {
    Exception("general", "In recLoading", error);
  }
  ASSERT_TRUE(happens([&] { return !allAsked().empty(); }));
  EXPECT_THAT(
      allAsked()[0].body,
      HasSubstr("type=general&definition=In%20recLoading&e=std%3A%3Aout_of_range%3A%20No%20such%20level&"));
  EXPECT_THAT(Debug::getAllLog("\n"),
              AllOf(HasSubstr(" PROGRAMM EXCEPTION "), HasSubstr("\nSTACK:\n"),
                    HasSubstr("\nengine_tests+0x"), HasSubstr("\nstd::out_of_range: No such level\n")));
}

}  // namespace

}  // namespace ravelo
