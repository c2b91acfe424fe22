#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "data/enums/enumeration.h"

KV_ENUM_UNKNOWN(0, kv_UISoundTriggerWords, ACTIVE, DEACTIVE, VISIBLE, INVISIBLE, ON_ANI_OVER, CLICK);
KV_ENUM_UNKNOWN(0, kv_UISoundPlayWords, ONCE, REPEAT, AS_BGM);

template <class Words>
struct kv_UISoundEnum : Words {
  static int toInt(std::string_view name) { return Words::names().valueInAnyCase(name); }  // 0 for an unknown one
  static std::string_view toString(int value) { return Words::names().name(value); }
};
using kv_eUISoundTrigger = kv_UISoundEnum<kv_UISoundTriggerWords>;
using kv_eUISoundPlayType = kv_UISoundEnum<kv_UISoundPlayWords>;

// One sound of a control.
struct kv_UISoundInfo {
  std::string Name = {};  // one of each in a control
  int Key = 0;            // the number in its list; of music the whole sound id
  int Category = 0;       // that list: kv_SoundFileCategoryType
  int PlayType = kv_eUISoundPlayType::ONCE;
  int Trigger = kv_eUISoundTrigger::ACTIVE;
  std::string TargetAni = {};  // the animation whose end plays it
  double Delay = 0;            // seconds
  int ActiveId = -1;           // of what it started last; never stored
};

// A control's sounds as one XML attribute: "{tap:{n:tap,k:1,c:3,p:0,t:5,a:,d:0.5},…}".
namespace kv_UISoundText {

std::vector<kv_UISoundInfo> read(std::string_view text);  // of a damaged one, the records that are whole
// None when a name has a character that the text cannot hold: a space or one of ",:{}".
std::optional<std::string> write(const std::vector<kv_UISoundInfo>& infos);

}  // namespace kv_UISoundText
