#pragma once

#include <array>
#include <string_view>
#include <utility>

// Objects of the binary protocol that write themselves in a form of their own.
namespace ravelo::Amf3 {

// Messages of the remoting protocol write flag bytes, and after them one value for each flag that is set.
struct MessageField {
  enum class Form { PLAIN, UUID, OPERATION };
  std::string_view name;
  Form form = Form::PLAIN;
};
struct FlagByte {
  std::array<MessageField, 7> fields;
};
struct MessageLevel {
  std::array<FlagByte, 2> bytes;
};
inline constexpr MessageLevel ABSTRACT_MESSAGE{
    {{{{{{"body"},
         {"clientId"},
         {"destination"},
         {"headers"},
         {"messageId"},
         {"timestamp"},
         {"timeToLive"}}}},
      {{{{"clientId", MessageField::Form::UUID}, {"messageId", MessageField::Form::UUID}}}}}}};
inline constexpr MessageLevel ASYNC_MESSAGE{
    {{{{{{"correlationId"}, {"correlationId", MessageField::Form::UUID}}}}, {}}}};
inline constexpr MessageLevel ACKNOWLEDGE_MESSAGE{};
inline constexpr MessageLevel COMMAND_MESSAGE{{{{{{{"operation", MessageField::Form::OPERATION}}}}, {}}}};

struct MessageClass {
  std::string_view name;
  std::array<const MessageLevel*, 3> levels;
};
inline constexpr MessageClass MESSAGES[] = {
    {"AbstractMessage", {&ABSTRACT_MESSAGE}},
    {"AsyncMessage", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE}},
    {"AsyncMessageExt", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE}},
    {"AcknowledgeMessage", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE, &ACKNOWLEDGE_MESSAGE}},
    {"AcknowledgeMessageExt", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE, &ACKNOWLEDGE_MESSAGE}},
    {"ErrorMessage", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE, &ACKNOWLEDGE_MESSAGE}},
    {"CommandMessage", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE, &COMMAND_MESSAGE}},
    {"CommandMessageExt", {&ABSTRACT_MESSAGE, &ASYNC_MESSAGE, &COMMAND_MESSAGE}},
};
inline constexpr std::string_view OPERATIONS[] = {"subscribe",
                                                  "unsubscribe",
                                                  "poll",
                                                  "unused3",
                                                  "client_sync",
                                                  "client_ping",
                                                  "unused6",
                                                  "cluster_request",
                                                  "login",
                                                  "logout",
                                                  "subscription_invalidate",
                                                  "multi_subscribe",
                                                  "disconnect",
                                                  "trigger_connect"};
// Classes that wrap a single value.
inline constexpr std::pair<std::string_view, std::string_view> WRAPPERS[] = {
    {"ArrayCollection", "source"},
    {"ArrayList", "source"},
    {"SerializationProxy", "defaultInstance"},
};
inline constexpr std::pair<std::string_view, std::string_view> CLASS_ALIASES[] = {
    {"DSK", "flex.messaging.messages.AcknowledgeMessageExt"},
    {"DSA", "flex.messaging.messages.AsyncMessageExt"},
    {"DSC", "flex.messaging.messages.CommandMessageExt"},
};

}  // namespace ravelo::Amf3
