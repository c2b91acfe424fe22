#pragma once

#include "game/actors/net_core_entity.h"
#include "game/actors/players/tag_team.h"

class kv_TextLabel;
class kv_TextureProxy;
struct kv_LevelUpType;
struct kv_PCInfoType;

// A player character on a map: the local player, another user, or the partner fellow of either. It has a class, the
// look that was chosen for it, a face image for the HUD, a dragon form, and perhaps a partner with which it takes
// turns.
//   const auto user = kv_MakeEntity<Net_User>(id, cid, classCid, level, classLv, gender, name);  // null without its
//   rows qd_StatusHelper::CopyStatsFrom_UserData(record, user->Stats());
//   user->Load(classResource->m_ModelResource.m_Resource_BinFile);
//   user->PreloadDragonForm();
class Net_User : public Net_CoreEntity, public kv_ITagTeam {
 public:
  Net_User(std::uint32_t id, int cid, int classCid, int level, int classLv, int gender, std::string userName);
  bool Create() override;
  void dispose() override;

  const kv_PCInfoType* Info() const { return m_info; }  // null for a partner
  const kv_ClassInfoType* ClassInfo() const { return m_classInfo; }

  int GetElemental(int element = 0) const override { return elementOfPartyMember(element); }
  bool CheckEnemy(const kv_ICoreActor& other) const override { return isEnemyOfParty(other); }
  bool CanPicking(kv_Point screen, const kv_IGeometryWorld& world) override;  // in a mission only to be revived
  int GetModelTimeCategory() const override;

  // --- Look ---

  kv_TextureProxy* Snapshot() const { return m_snapshot.get(); }  // the face image; made during a mission
  void CleanSnapshot();
  void dress() override;                                      // not while it is shown as a dragon
  bool TryToEquipItemAppearance(int appearanceCid) override;  // the player's refuses the weapon of another class
  void RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  virtual void Invalidate_HeaderText(bool /*force*/ = false) {}

  // --- Dragon form ---

  virtual int GetDragonCid() const;  // 0 when its element and tier have none
  void SetDragonType(int dragonCid);
  bool isShownAsDragon() const;  // and then wears nothing of its own
  void PreloadDragonForm() { SetDragonType(GetDragonCid()); }

  // --- Tag team ---

  void RequestTag() override;
  void ReadyToAcceptTag() override;
  void AcceptTag() override;
  kv_ITagTeam* GetPartner() const override { return GetPartnerAsNetUser(); }
  void SetPartner(kv_ITagTeam* partner) override;
  bool IsMyTurn() const override;
  Net_User* GetPartnerAsNetUser() const;
  // Only the record and its event, for a team that is built anew.
  void SetToMyTurn();
  void SetToPartnerTurn();
  void OnLoadingScreenComplete() override;  // shows whoever has the turn; a dragon goes on after a portal

 protected:
  ~Net_User() override;

  kv_Parameter CreateStats() override;
  virtual bool takeCharacterRow();  // false without one
  void takeConstants(const kv_LevelUpType& growth, int actCid);
  void takeStatusFromDatabase(int statusType);  // money, energy and experience of the local player
  void InitTransformer() override;
  static int dragonOf(int element, int tier);  // no element counts as Zero

  void LoadedCall() override;
  void onDress() override;
  void onLoadEquipItemRes() override;
  virtual void TrySnapshot();  // once the loads under way have ended
  virtual void _trySnapshot();
  // What that part of its portrait shows, from a later frame on. Null while it has no model, or that no portrait.
  kv_Ref<kv_TextureProxy> makeSnapshot(const kv_Rectangle& box, kv_Call<int> drawn = nullptr);
  void announceSnapshot();
  virtual kv_TextLabel* HeaderText() const { return nullptr; }

  void InUpdate(double elapsed) override;

  void leaveField();
  void playSwitchEffects();
  virtual void PreCachingSwitchEffect();
  virtual void DispatchHideEvent();
  virtual void DispatchShowEvent();
  virtual kv_TextureProxy* GetPartnerSnapshot() const;
  virtual void OnLoadingScreenCompleteInFellowSwitching() { setVisible(IsMyTurn()); }
  virtual void OnLoadingScreenCompleteInDragonForm();

  const kv_PCInfoType* m_info;
  const kv_ClassInfoType* const m_classInfo;
  const int m_nLevel, m_nClassLv, m_eGender;
  kv_Ref<kv_TextureProxy> m_snapshot;

 private:
  void fillMoveSpeeds();

  kv_Weak<Net_User> m_Partner;
};
