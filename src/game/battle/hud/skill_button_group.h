#pragma once

#include "files/content.h"
#include "game/actors/actor_events.h"
#include "game/battle/hud/mark_row.h"
#include "player/user_db.h"
#include "ui/screens/layer_ui.h"

class Actor_CoreEntity;
class kv_EventSchedule;
class kv_ImageLoadable;
class kv_ImageMaterial;
class kv_IRenderableObject;
class SkillButtonEx;
class Step_CoreRunning;
struct FriendSkillUserData;
struct kv_ClassInfoType;

Step_CoreRunning* runningMission();  // null also in a town
bool isMultiMode();                  // it is a mission of several users

// What rows are built from. One that is empty could not be read.
struct SkillDocuments {
  kv_Content status, button, friendButton;
};

// A row of the battle's HUD: the portrait, hit points and state effects of one actor, and its skill buttons. The row
// decides which skills can be used, sends the request of a tap, and locks its buttons until the answer.
//
// Its actor may go first: the row stays for a moment, and then does nothing.
class SkillButtonGroup : public kv_CoreLayerUI {
 public:
  virtual Actor_CoreEntity* Owner() const;  // null once that is gone
  std::uint32_t ownerId() const { return m_ownerId; }

  // --- Building, once ---

  // With buttons. Outside a mission it hears its actor and stays empty.
  void InitSkillButton(Actor_CoreEntity* owner, const FriendSkillUserData* friendSkill, const SkillDocuments& sources);
  // Only the status of another user. It then follows that one's hand-overs to the partner and back.
  void InitSkillButtonMulti(Actor_CoreEntity* owner, const kv_Content& status);
  void Reset();  // takes back all that the building has asked to hear

  // --- Among several users ---

  void SetUserNumber(int number);
  std::string GetUserNumber() const;  // as the label has it
  void copyUserNumber(const SkillButtonGroup& other);
  void ViewOtherName(std::string_view name);
  void DieMultiView(bool isDead);           // a second later
  void DieLabelState(bool isBeingRevived);  // half a second later
  void SnapShotByRevive();

  bool IsValidConditionEffect(int skillCid) const;

  void dispose() override;
  void Update(double elapsed) override;

 protected:
  enum Request : unsigned {  // carried out together in the next update
    BM_REFRESH_STATEEFFECT = 1 << 1,
    BM_REFRESH_SKILALL = 1 << 2,
    BM_NETWORK_LOCK = 1 << 3,
    BM_NETWORK_UNLOCK = 1 << 4,
  };
  struct ButtonSkill {
    int skillCid, buttonType;
  };

  void InitializedCall() override;

  // --- Hearing, until Reset() ---

  template <auto Method, class T, class... P>
  void hear(kv_EventDispatcher& actor, const kv_EventType<P...>& type, T* self) {
    actor.addEventListener<Method>(type, self);
    m_heard.push_back({&actor, [&actor, &type, self] { actor.removeEventListener<Method>(type, self); }});
  }
  template <auto Method, class... P>
  void hearPlayerData(const kv_EventType<P...>& type) {
    kv_UserDB::AddEventListener<Method>(type, this);
    m_heard.push_back([&type, this] { kv_UserDB::RemoveEventListener<Method>(type, this); });
  }

  // --- Building ---

  void setOwner(Actor_CoreEntity* owner);
  virtual void hearOwner(kv_EventDispatcher& actor);  // beside its skills
  void hearSkills(kv_EventDispatcher& actor);
  void hearStateEffects();
  void hearTargetsEnd(bool inMulti);
  void InitCharStaus(const kv_Content& status);

  virtual std::vector<ButtonSkill> SortActiveSkillInfo(const kv_ClassInfoType& itsClass) const;
  static std::vector<ButtonSkill> shown(std::vector<ButtonSkill> skills);  // those with a button, by its place

  kv_Ref<SkillButtonEx> CreateSkillButton(int skillCid, const kv_Content& source, int element);  // null on a failure
  bool prepareButton(SkillButtonEx& button, const kv_Content& source);
  void addButton(const kv_Ref<SkillButtonEx>& button);
  void ArrangeSkillPos();
  virtual int friendButtonX() const { return 230; }

  // --- Buttons ---

  SkillButtonEx* GetSkillButton(int skillCid) const;
  void request(unsigned what) { m_bitmaskFlush |= what; }
  void changeAll(int state);
  void RefreshSkillAll();
  void RefreshSkill(int skillCid);
  void ClearSkillButtonCoolTime();
  virtual bool CanUseSkillForEnabled(int skillCid) const;
  static bool canCast(const Actor_CoreEntity& actor, int skillCid);

  virtual void onClickedSkillButton(int skillCid);

  // --- Its actor ---

  virtual void OnUpdateStatusHP();
  void onUpdateSnapshot(kv_Ref<kv_IRenderableObject> face);
  void onRefreshDue() { request(BM_REFRESH_SKILALL); }
  void onSkillLaunch(int skillCid);
  void onSkillCancel(int skillCid);
  void OnSkillCoolTimeBegin(int skillCid, bool isForced);
  void OnSkillCoolTimeEnd(int skillCid);
  void onSkillStatusReset() { request(BM_REFRESH_SKILALL | BM_REFRESH_STATEEFFECT); }
  void onChangeTarget(std::uint32_t targetId, bool isChanged);
  void onDamagedTarget();

  // Shows the part of the bar and the text of someone's hit points.
  static void showHitPoints(const Actor_CoreEntity& actor, kv_TextLabel* label, kv_ImageMaterial* bar);

  std::vector<kv_Ref<SkillButtonEx>> m_skillBtnList;  // in the order of their places

 private:
  kv_Ref<SkillButtonEx> CreateFriendSkillButton(const kv_Content& source, const FriendSkillUserData& lender);
  void addFriendButton(const kv_Content& source, const FriendSkillUserData& lender, bool isInPlay);
  void widenFor(const SkillButtonEx& button);
  void watchConditions();

  void InitMultiAbout();
  void showPortrait(Actor_CoreEntity& owner);
  void RefreshStateEffect();
  void showLater(int delayMs, int textId);

  void onCheckerCondition();
  void onFriendSkillLaunched(std::uint32_t casterId, int skillCid);
  void onFriendSkillEnd(std::uint32_t casterId, int skillCid);
  void onSkillStateEffect(std::uint32_t casterId, std::uint32_t targetId, int effectCid);
  void onStartMission();
  void onRemmoveTarget(std::uint32_t actorId, int actorCid);
  void onSwitchToPartner(kv_Ref<kv_IRenderableObject> face);
  void followTurn();
  void watchOwner();

  std::vector<kv_Call<>> m_heard;  // each takes one listener back
  kv_Weak<Actor_CoreEntity> m_pOwner;
  std::uint32_t m_ownerId = 0, m_targetId = 0;
  std::size_t m_nActiveSkill = 0;  // the friend's button follows
  unsigned m_bitmaskFlush = 0;
  kv_Ref<kv_EventSchedule> m_evtCheckCondition;

  bool m_isMultiUser = false, m_couldCast = false;
  int m_lateStatus = -1;  // the late call that will show it
  kv_Ref<kv_ImageMaterial> m_hpBar;
  kv_Ref<kv_TextLabel> m_hpLabel, m_numberLabel, m_nameLabel;
  kv_Ref<kv_ImageLoadable> m_portrait;
  kv_Ref<kv_CoreControl> m_nameBox;
  MarkRow m_stateMarks;
  std::vector<const kv_StateEffectHandle*> m_states;  // only its storage is kept
};
