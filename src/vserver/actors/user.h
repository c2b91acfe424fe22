#pragma once

#include "objects/call.h"
#include "vserver/actors/drops.h"
#include "vserver/actors/fellow.h"
#include "vserver/party.h"

class kv_UserStatus;
struct kv_DragonFormInfoType;
struct kv_PCInfoType;

// A player's own character, and the leader of its fellows. All that it knows of the player is in its party.
class vs_User : public vs_PartyMember {
 public:
  static constexpr int DRAGON_FORM_UNDYING_TIME = 5;  // the seconds of the cast

  explicit vs_User(vs_Party party, vs_User* leader = nullptr);  // a partner has one
  bool Create() override;                                       // false without its own row or that of its class
  void dispose() override;
  void Loop(double elapsed) override;

  vs_User* leader() const override;
  vs_User* partner() const { return m_partner.lock().get(); }  // the other of a team of two; null without one
  bool isPartner() const { return m_isPartner; }               // the fellow of the two
  const vs_Party& party() const { return m_party; }
  const kv_PCInfoType* Info() const { return m_info; }

  // In the order of the formation. The dead stay listed, also once a teleport has disposed them: test them.
  const std::vector<kv_Ref<vs_Fellow>>& fellows() const { return m_fellows; }
  void addFellow(kv_Ref<vs_Fellow> fellow) { m_fellows.push_back(std::move(fellow)); }
  int formationType() const { return m_formationType; }  // a kv_FellowFormationType
  void setFormationType(int type) { m_formationType = type; }

  int GetElemental(int element = 0) const override;
  int GetAttackType(int type = 0) const override;
  void SendUpdateStatus(int type, int reason, std::uint32_t uidReasoner, int custom1 = 0, int custom2 = 0,
                        int custom3 = 0) override;

  // --- Orders. Its fellows hear of each move and attack that it takes up; those "for reader" are meant for them. ---
  // An order to attack stands until one to move or to stop: whatever interrupts it, it goes back to its target.

  int OnMove(const kv_Vector3D& target) override { return lead(target, false); }
  int OnMoveForReader(const kv_Vector3D& target) { return lead(target, true); }
  void halt() override;
  int OnAttack(std::uint32_t targetUid, bool mayChase = true) override;
  int OnAttackForReader(std::uint32_t targetUid, bool mayChase = true);
  int OnActiveSkill(std::uint32_t targetUid, int skillCid, vs_SkillOrder order = {}) override;

  // --- Limit points ---

  void RestoreLP(std::uint32_t uidReasoner, int amount, int reason, int effectCid, int itemGroupCid, int pointsPerItem,
                 int itemCount);
  void RemoveLP(int amount, int reason, int effectCid);
  vs_Drops& drops() { return m_drops; }

  // --- The dragon form, in dragon_form.cpp. The cast and the form last by the fight's clock. ---

  int ChangeClassDragonStart();
  int ChangeClassDragon(bool isOn);  // what the ends of the cast and of the form do
  bool isTransforming() const override { return m_isTransforming; }
  bool isDragon() const;
  int GetDragonCid() const;  // 0 when it has no form
  const kv_DragonFormInfoType* DragonInfo() const;

  // Unlike for the screens, a weapon counts whatever class it is for.
  static int GetCharElementalType(int classCid, int weaponCid);
  static int GetCharDragonElementalType(int classCid, int weaponCid);
  int GetPlayerDragonElementalType() const;

 protected:
  std::unique_ptr<kv_StatusBase> CreateStats() override;
  kv_Ref<vs_CoreAI> CreateBrainAI(int parentAI, int selfAI) override;

 private:
  kv_UserStatus& userStatus() const;
  int limitPoints() const { return Stats().GetInt(kv_EStatsUser::LIMIT_POINT); }
  int maxLimitPoints() const { return Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT); }
  int lead(const kv_Vector3D& target, bool isPartyOrder);
  template <class Reflex>
  int leadAttack(std::uint32_t targetUid, bool mayChase);
  void resumeAttack();

  int checkDragonStart() const;
  void changeFormAfter(double ms, kv_Call<> change);
  void finishDragonCast(double formMs, std::uint32_t lockOn);
  int becomeDragon();
  void becomeItself();
  int auraStep() const;
  void tellChangedForm();
  bool LoadUser();
  bool LoadDragon();

  const vs_Party m_party;
  const bool m_isPartner;
  kv_Weak<vs_User> m_partner;
  const kv_PCInfoType* const m_info;
  std::vector<kv_Ref<vs_Fellow>> m_fellows;
  int m_formationType = 0;
  vs_Drops m_drops{*this};
  std::uint32_t m_attackOrder = 0;  // whom; 0 without one
  std::int64_t m_resumeTick = 0;    // no sooner
  bool m_isTransforming = false;
  kv_Call<> m_formChange;
  std::int64_t m_formChangeTick = 0;
};
