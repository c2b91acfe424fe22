#pragma once

#include "game/actors/players/net_player.h"

struct CActorBasicData;
struct CFellowData;
struct kv_FellowNPCInfoType;

// A fellow that stands in for a user in a multiplayer mission. It acts as that kind of user, but has the stats, name
// and look of the fellow and no dragon form, and begins without the turn. Its events tell where the field goes:
// FELLOW_SWITCH_TO_PARTNER as it comes, FELLOW_SWITCH_TO_PLAYER as it leaves.
template <class User>
class Net_Partner : public User {
 public:
  Net_Partner(std::uint32_t partnerUid, int fellowCid, int classCid, int level, int classLv, int gender);
  const kv_FellowNPCInfoType* FellowInfo() const { return m_fellowInfo; }
  void ReLoadBaseModel() override;

 protected:
  kv_Parameter CreateStats() override;
  bool takeCharacterRow() override;
  void InitTransformer() override {}
  void onLoadEquipItemRes() override;
  void DispatchHideEvent() override;
  void DispatchShowEvent() override;

 private:
  const kv_FellowNPCInfoType* const m_fellowInfo;
};

extern template class Net_Partner<Net_User>;
extern template class Net_Partner<Net_Player>;

class Net_User_Partner final : public Net_Partner<Net_User> {
 public:
  using Net_Partner::Net_Partner;
};

class Net_Player_Partner final : public Net_Partner<Net_Player> {
 public:
  Net_Player_Partner(std::uint32_t fellowUid, std::uint32_t partnerUid, int fellowCid, int classCid, int level,
                     int classLv, int gender)
      : Net_Partner(partnerUid, fellowCid, classCid, level, classLv, gender), m_fellowUid(fellowUid) {}
  std::uint32_t FellowUID() const { return m_fellowUid; }

 private:
  bool isPartner() const override { return true; }

  const std::uint32_t m_fellowUid;
};

// Partners from the server's records, with their model on its way, and registered nowhere. Null without a record, or
// when the tables lack the fellow; without a model when they lack its class.
namespace qd_EntityCreationHelper {

kv_Ref<Net_Player_Partner> CreatePlayerMultiSwitchingFellow(std::uint32_t partnerUid, const CActorBasicData* basics,
                                                            const CFellowData* fellow);
kv_Ref<Net_User_Partner> CreateUserMultiSwitchingFellow(std::uint32_t partnerUid, const CActorBasicData* basics,
                                                        const CFellowData* fellow);

}  // namespace qd_EntityCreationHelper
