/*
 * Makes the figures that screens show: the player, a fellow, the player in another class, and a
 * dragon. Each maker first looks for a model and gives up with null before anything is created;
 * the dragon's comes straight from its form. It then creates the dummy, corrects its stats where
 * needed, and lets start() set the callbacks, load the model and turn the figure. The stats have
 * to be right before start(), since the dummy dresses by them when its model arrives.
 */
#include "game/fillers/figures/ui_entity_factory.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "engine/core_engine.h"
#include "game/fillers/figures/dummy_entity.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "resource/resource_helper.h"
#include "world/actors/equip_item_status.h"
#include "world/entities/entity_helper.h"
#include "world/entities/server_uid.h"

namespace qd_UIEntityFactory {
namespace {

// The result points into the table's row and is not a copy. It is null when the class has no
// resource for that gender.
const std::string* modelOf(int classCid, int gender, bool isSimple) {
  const auto* resource = qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(classCid), gender);
  if (!resource) return nullptr;
  return isSimple ? &resource->m_ModelResource.m_Simple_BinFile : &resource->m_ModelResource.m_Resource_BinFile;
}

// Copies the looks of the player's actor in the running scene over those from the user data.
// Without a scene or such an actor the stats stay as they were created.
void takeLooksOfPlayer(kv_Parameter& stats) {
  const kv_IRunningScene* scene = kv_RunningScene();
  const auto* player = scene ? dynamic_cast<const kv_ActorEntity*>(scene->Player()) : nullptr;
  if (!player) return;
  for (const int slot : std::initializer_list<int>{kv_EStatsBasic::GENDER, kv_EStatsBasic::CLASS_TYPE,
                                                   kv_EStatsUser::HAIR_STYLE, kv_EStatsUser::FACE_STYLE})
    if (slot < player->Stats().count()) stats.Set(slot, player->Stats().Get(slot));
}

// It owns nothing, so that its class dresses it.
class ClassEntity final : public UI_DummyPCEntity {
 public:
  using UI_DummyPCEntity::UI_DummyPCEntity;

 private:
  // Without a status the dummy finds no weapon to take off and no items to put on, so what it
  // wears comes from the class.
  std::unique_ptr<kv_EquipItemStatus> CreateEquipItemStatus() override { return nullptr; }
};

// Both callbacks must be in place before Load(), which runs the first of them itself. The caller's
// reference keeps the dummy alive here even if that callback disposes of it.
void start(UI_DummyEntity& dummy, const std::string& model, kv_Call<> onLoad, kv_Call<> onLoadComplete) {
  dummy.SetOnLoadCallback(std::move(onLoad));
  dummy.SetOnLoadComplete(std::move(onLoadComplete));
  dummy.Load(model);
  dummy.setDIR(kv_eDIR::RIGHTDOWN);
}

}  // namespace

kv_Ref<IUIEntity> Create(int eEntityType, std::uint32_t targetUID, bool isSimpleRes, kv_Call<> onLoad,
                         kv_Call<> onLoadComplete) {
  if (eEntityType == EntityType::USER)
    return CreateUserEntity(std::move(onLoad), std::move(onLoadComplete), isSimpleRes);
  if (eEntityType != EntityType::FELLOW) return nullptr;
  // An unknown uid is not checked here; CreateFellowEntity() turns it into null.
  return CreateFellowEntity(kv_UserDB::FellowModel().GetFellowData(targetUID), std::move(onLoad),
                            std::move(onLoadComplete), isSimpleRes);
}

kv_Ref<IUIEntity> CreateUserEntity(kv_Call<> onLoad, kv_Call<> onLoadComplete, bool isSimpleRes) {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  const std::string* model = modelOf(user.ClassCID(), user.Gender(), isSimpleRes);
  if (!model) return nullptr;
  const auto dummy = kv_MakeEntity<UI_DummyPCEntity>(user.UID(), user.CID(), user.ClassCID(), user.Gender(),
                                                     EntityType::USER, AllianceType::None, user.UserName());
  if (!dummy) return nullptr;
  takeLooksOfPlayer(dummy->Stats());
  start(*dummy, *model, std::move(onLoad), std::move(onLoadComplete));
  return dummy;
}

kv_Ref<IUIEntity> CreateFellowEntity(const CFellowData* fellowData, kv_Call<> onLoad, kv_Call<> onLoadComplete,
                                     bool isSimpleRes) {
  // The row stands for a usable fellow: its data is read only when the row was found.
  const auto* row = fellowRow(fellowData);
  const std::string* model = row ? modelOf(fellowData->m_ClassCID, row->m_eFellow_Gender, isSimpleRes) : nullptr;
  if (!model) return nullptr;
  // Two uids go in. The fellow's own decides whose items are worn, while the entity gets one from
  // NextEmptyUID(), so the figure does not share an id with the fellow.
  const auto dummy = kv_MakeEntity<UI_DummyFellowEntity>(
      fellowData->m_FellowUID, vs_UIDUtil::NextEmptyUID(), fellowData->m_FellowCID, fellowData->m_ClassCID,
      row->m_eFellow_Gender, EntityType::FELLOW, AllianceType::None, "");
  if (dummy) start(*dummy, *model, std::move(onLoad), std::move(onLoadComplete));
  return dummy;
}

// The gender is the player's, so a class without a resource for it gives null. The given class
// goes into the stats through the constructor, and the full model is used, not the simple one.
kv_Ref<IUIEntity> CreateClassEntity(int classCid) {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  const std::string* model = modelOf(classCid, user.Gender(), false);
  if (!model) return nullptr;
  const auto dummy = kv_MakeEntity<ClassEntity>(user.UID(), user.CID(), classCid, user.Gender(), EntityType::USER,
                                                AllianceType::PC, user.UserName());
  if (!dummy) return nullptr;
  // Hair and face come from the user data, not from the actor in the scene, whose class would
  // otherwise be taken over as well.
  const CUserData looks = user.CloneUserData();
  dummy->Stats().Set(kv_EStatsUser::HAIR_STYLE, int(looks.m_sHairStyle));
  dummy->Stats().Set(kv_EStatsUser::FACE_STYLE, int(looks.m_sFaceStyle));
  start(*dummy, *model, nullptr, nullptr);
  return dummy;
}

kv_Ref<IUIEntity> CreateDragonEntity(const kv_DragonFormInfoType& form) {
  // Without a class nothing but the form's own parts can get onto it.
  const auto dummy =
      kv_MakeEntity<UI_DummyEntity>(vs_UIDUtil::NextEmptyUID(), 0, 0, 0, EntityType::None, AllianceType::None, "");
  if (!dummy) return nullptr;
  // The callback is kept by the dummy itself, so it holds a plain reference: an owning one would
  // keep the dummy alive for good. The body is copied, because the model may arrive after the
  // caller's form is gone.
  const auto wearBody = [&wearer = *dummy, body = form.m_Resource_Body_Equip] {
    if (qd_ResourceHelper::IsValidResource(body)) wearer.TryToEquipFile(body);
  };
  start(*dummy, form.m_Resource_BinFile, nullptr, wearBody);
  return dummy;
}

}  // namespace qd_UIEntityFactory
