#pragma once

#include "ui/screens/layer_ui.h"

class kv_Icon;
class kv_ImageMaterial;
class kv_TextLabel;
class kv_TextureMask;
class kv_Tween;
class SkillButtonGroup;
struct kv_SkillInfoType;

// What a skill button tells its group, by a late call.
struct kv_EventType_SkillButton {
  static inline const kv_EventType<int> SKILL_BUTTON_CLICKED{"skillbuttonclicked"};        // the SkillCID
  static inline const kv_EventType<int> SKILL_BUTTON_INVALIDATE{"skillbuttoninvalidate"};  // its state is to be decided
};

// One skill of the battle's HUD: its icon on the colour of its element, what is left of its cool-down, and the mark of
// its condition. It shows the state that its group decides on, and never judges by itself whether the skill can be
// used. A change waits for the effect of the present state, unless it is forced.
class SkillButtonEx : public kv_CoreLayerUI {
 public:
  enum State : int {
    E_STATE_NONE,
    E_STATE_DISABLED,
    E_STATE_ENABLED,
    E_STATE_CONDITION_READY01,  // the condition has come true, and goes over into the next
    E_STATE_CONDITION_READY02,
    E_STATE_PUSH,  // tapped, and the server has not answered
    E_STATE_CANCEL,
    E_STATE_LAUNCH,
    E_STATE_COOLING,
    E_STATE_COOLING_END,
    E_STATE_NETWORK_LOCK,  // the answer for another button is awaited
    E_STATE_NETWORK_UNLOCK,
    E_STATE_WAIT_MISSION,
    E_STATE_MISSION_START,
    STATES
  };
  static constexpr double TIME_FREEZING_CHECK = 2;  // seconds after which it no longer waits for an answer

  // The element chooses the background. Without rows it keeps what the document shows.
  void InitSkillInfo(SkillButtonGroup* group, int skillCid, int element);
  int GetSKillCID() const { return m_skillCid; }
  const kv_SkillInfoType* GetSkillInfo() const { return m_skill; }

  int GetState() const { return m_state; }
  void ChangeState(int state);  // ignored where the present one does not lead to it
  void ChangeStateForce(int state);
  void Clear();
  bool IsInStateRange(int begin, int end, bool checkPending) const;
  bool CanNextState() const;  // no effect is under way that the next state would wait for
  void invalidate();          // has the group decide on its state

  kv_EventDispatcher& myEventDispatcher() const { return *m_events; }

  double tween_scale_push() const { return m_pushScale; }
  void setTween_scale_push(double scale) { m_pushScale = scale; }

  void dispose() override;
  void Update(double elapsed) override;
  void RegistCaching() override;

 protected:
  void InitializedCall() override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  virtual void onClickedButton();
  virtual int GetValidBMaterialId(int element) const;
  bool push();  // false: it takes no tap now

  bool m_isConditionEffect = false;  // the next launch shows that the condition holds

 private:
  // An effect that plays on the button. Only one that ends makes the next state wait.
  struct Playing {
    int key, effectId;
    bool repeats;
    unsigned serial;
  };

  void enter(int state);
  void onBeginState(int state);
  void onEndState(int state);

  void play(int effectKey, bool repeats);
  void stop(int effectKey);
  void onEffectEnded(unsigned serial);
  void onWaitedTooLong();
  void stopAll();

  void tweenPush(double scale);
  void startCoolDown();
  void showCoolDown();
  void stopCoolDown();

  int m_state = E_STATE_NONE;
  std::vector<int> m_reserved;  // wait for the end of an effect; the newest counts
  std::vector<Playing> m_playing;
  unsigned m_plays = 0;

  kv_Weak<SkillButtonGroup> m_group;
  int m_skillCid = 0;
  const kv_SkillInfoType* m_skill = nullptr;
  const kv_Ref<kv_EventDispatcher> m_events = kv_Make<kv_EventDispatcher>();

  double m_overTime = 0;  // seconds; 0: nothing is awaited
  double m_coolElapsed = 0, m_coolTotal = 0;
  int m_shownSeconds = -1;
  double m_pushScale = 1;
  kv_Ref<kv_Tween> m_pushTween;
  const kv_ColorMatrix* m_stateColor = &kv_ColorMatrix::IDENTITY;

  kv_Ref<kv_CoreControl> m_iconArea, m_front, m_synergy;
  kv_Ref<kv_Icon> m_icon, m_synergyIcon;
  kv_Ref<kv_ImageMaterial> m_background;
  kv_Ref<kv_TextureMask> m_coolMask;
  kv_Ref<kv_TextLabel> m_coolLabel, m_coolLabelExtra;
};

// That of the friend who came along.
class SkillButtonFriend final : public SkillButtonEx {
 public:
  void InitFriendSkillInfo(std::string_view userName, int gender, int classCid);

 private:
  void RegistCaching() override;
};
