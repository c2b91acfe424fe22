#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "base/events/event_helper.h"
#include "player/user_db.h"

// Records events of the player's database as they are delivered:
//   events.hear(kv_EventType_Item::UNEQUIP_ITEM, kv_EventType_Item::UPDATE_WAREHOUSE);
//   EXPECT_EQ(events.take(), "unequipitem(101,7) updatewarehouse ");
// Of a payload it shows numbers, texts, the length of a list and the uid of an item; anything else is a "?".
class PlayerEvents {
 public:
  template <class... Types>
  void hear(const Types&... types) {
    (hearOne(types), ...);
  }
  std::string take() {  // after the late calls
    qd_EventHelper::ForceFlush();
    return std::exchange(m_log->text, {});
  }

 private:
  struct Log : kv_IBase {
    template <class... P>
    void note(kv_Event& event, const P&... payload) {
      std::string values;
      ((values += (values.empty() ? "(" : ",") + shown(payload)), ...);
      text += event.type.text + values + (values.empty() ? " " : ") ");
    }
    std::string text;
  };

  template <class T>
  static std::string shown(const T& value) {
    if constexpr (std::is_integral_v<T>) return std::to_string(value);
    else if constexpr (std::is_convertible_v<T, int>) return std::to_string(int(value));
    else if constexpr (std::is_convertible_v<T, std::string>) return value;
    else if constexpr (requires { value.size(); }) return "[" + std::to_string(value.size()) + "]";
    else if constexpr (requires { value->itemUID(); }) return value ? std::to_string(value->itemUID()) : "null";
    else return "?";
  }

  template <class... P>
  void hearOne(const kv_EventType<P...>& type) {
    kv_UserDB::AddEventListener<&Log::note<P...>>(type, m_log.get());
  }

  kv_Ref<Log> m_log = kv_Make<Log>();
};
