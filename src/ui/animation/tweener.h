#pragma once

#include <string>
#include <string_view>

#include "data/enums/enumeration.h"
#include "objects/call.h"

class kv_CoreControl;
class kv_Tween;
class kv_UIRecord;

KV_ENUM(kv_UITweenTargetWords, POS_X, POS_Y, SCALE_X, SCALE_Y, COLOR_R, COLOR_G, COLOR_B, BRIGHTNESS, SATURATION,
        OPACITY);

struct kv_EUITweenTargetType : kv_UITweenTargetWords {
  static int toEnum(std::string_view text) { return names().valueInAnyCase(text); }  // -1 for an unknown one
  static std::string toString(int value);  // the property's name: "pos_x"; empty for an unknown one
};

// Moves one property of a control. Documents file tweeners under a control's states, but no change of state starts one.
class kv_UITweener final : public kv_IBase {
 public:
  void dispose() override;  // ends the tween that it started last

  int property = kv_EUITweenTargetType::NIL;  // a plain control has only the two scales
  double duration = 0;                        // seconds; the bytes hold whole ones
  std::string transition = "linear";

  // Without a source it starts from the property's value, and without a destination it ends there.
  void SetSrcValue(double value) { m_source = {value, true}; }
  void SetDestValue(double value) { m_destination = {value, true}; }
  double GetSrcValue() const { return m_source.value; }
  double GetDestValue() const { return m_destination.value; }

  void Start(kv_CoreControl& target, kv_Call<> callback = nullptr);  // does nothing when it lacks the property

  void describe(kv_UIRecord& record);

 private:
  struct Value {
    void describe(kv_UIRecord& record, const char* name);
    double value = 0;
    bool isUsed = false;
  };

  Value m_source, m_destination;
  kv_Weak<kv_Tween> m_tween;
};
