/*
 * Builds actors that stand in a screen instead of the world, dresses them and draws them with
 * their own shadow. Class and gender go into the stats at creation, and dressing reads them from
 * there once the model has arrived, so a change of body must write the stats before it calls
 * Load(). Load() and LoadedCall() report to the two callbacks, while the variants for players and
 * for characters being made replace the steps of dressing. Drawing goes through the base class,
 * with the shadow put in between its beginning and the body.
 */
#include "game/fillers/figures/dummy_entity.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/player_tables.h"
#include "game/actors/states/net_fsm_mgr.h"
#include "model/model.h"
#include "model/shared_resource.h"
#include "player/items/equip_model.h"
#include "player/user_db.h"
#include "world/entities/entity_helper.h"
#include "world/maps/shadow_blot.h"

UI_DummyEntity::UI_DummyEntity(std::uint32_t uid, int cid, int classCid, int gender, int entityType, int alliance,
                               std::string name)
    : kv_ActorEntity(uid, cid, entityType, alliance, std::move(name)), m_cidClass(classCid), m_eGender(gender) {}

bool UI_DummyEntity::Create() {
  const bool isCreated = kv_ActorEntity::Create();
  m_bVisible = true;
  return isCreated;
}

void UI_DummyEntity::dispose() {
  // Cleared before the base class tears down, so that nothing it does on the way can call back
  // into a screen.
  m_FuncOnLoad = m_FuncOnLoadComplete = nullptr;
  kv_ActorEntity::dispose();
}

int UI_DummyEntity::GetRaceType() const {
  const auto* row = EType() == EntityType::FELLOW ? kv_DataFactory::Fellow().Get(CID()) : nullptr;
  return row ? int(row->m_eFellow_Basic_Race) : 0;
}

// --- What it is made of ---

kv_Parameter UI_DummyEntity::CreateStats() {
  kv_Parameter stats = kv_ActorEntity::CreateStats();
  stats.Set(kv_EStatsBasic::NORMAL_MOVE_SPEED, 1);
  // Health is full, 100 of 100, so the figure stands there as a living one.
  stats.Set(kv_EStatsBasic::MAXHP, 100);
  stats.Set(kv_EStatsBasic::HP, 100);
  stats.Set(kv_EStatsBasic::CLASS_TYPE, m_cidClass);
  stats.Set(kv_EStatsBasic::GENDER, m_eGender);
  return stats;
}

// Only users and fellows wear items; anything else gets no status at all. The items are those of
// wearerUid(), which need not be the id of this entity.
std::unique_ptr<kv_EquipItemStatus> UI_DummyEntity::CreateEquipItemStatus() {
  if (EType() != EntityType::USER && EType() != EntityType::FELLOW) return nullptr;
  auto status = std::make_unique<kv_EquipItemStatusRes>(wearerUid(), *this);
  status->InitFromEquipItem(kv_UserDB::EquipModel().wornItems(wearerUid()));
  return status;
}

// Clears the entity bits of a fellow: 0x11000005 gives 5. An id without these bits stays as it is.
std::uint32_t UI_DummyEntity::wearerUid() const {
  constexpr std::uint32_t ENTITY_BITS = 0x11000000;  // what a fellow's entity adds to its uid
  return EType() == EntityType::FELLOW ? ID() & ~ENTITY_BITS : ID();
}

kv_Ref<fsm_CoreFsmMgr> UI_DummyEntity::CreateFsmManager() { return fsm_MakeMachine<Net_FsmMgr>(*this); }

// --- Loading. A callback may replace itself, or dispose of the dummy. ---

bool UI_DummyEntity::Load(std::string_view path) {
  const bool isStarted = kv_ActorEntity::Load(path);
  // A copy is called, because a callback that sets a new one would otherwise destroy itself while
  // running. The result was saved before, and no member is touched afterwards, since the callback
  // may have disposed of the dummy.
  if (const kv_Call<> started = m_FuncOnLoad) started();
  return isStarted;
}

void UI_DummyEntity::LoadedCall() {
  kv_ActorEntity::LoadedCall();
  callLoadComplete();
}

void UI_DummyEntity::callLoadComplete() {
  if (const kv_Call<> loaded = m_FuncOnLoadComplete) loaded();
}

// --- Drawing ---

bool UI_DummyEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!kv_ActorEntity::BeginRender(renderer, args)) return false;
  // Drawn before InRender(), so the body covers it. A missing shadow does not stop the body from
  // being drawn.
  if (m_bDisplayShadow && IsModelReady()) renderOwnShadow(renderer);
  return true;
}

// About as wide as the view box; its height goes by the radius.
void UI_DummyEntity::renderOwnShadow(kv_IRenderer& renderer) const {
  const kv_ShadowBlot blot(qd_SharedResource::INST ? qd_SharedResource::INST->CommonShadow() : nullptr);
  const std::uint32_t radius = Model()->Core()->Radius();
  // A radius of 0 would divide by zero in the stretch below.
  if (!blot.isReady() || radius == 0) return;
  // The stretch is the width of the view box over the diameter: a width of 60 at radius 20 gives
  // 1.5. With a scale of 1 the blot is then drawn at 1.65 by 1.2.
  const double scale = blot.scaleFor(radius), stretch = ViewAABB()->width / (2.0 * radius);
  blot.render(renderer, {}, {(scale + 0.1) * stretch, scale + 0.2});
}

void UI_DummyEntity::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_ActorEntity::InRender(renderer, nullptr);  // in its own clothes: the arguments are the screen's
}

// --- A player's character ---

UI_DummyPCEntity::UI_DummyPCEntity(std::uint32_t uid, int cid, int classCid, int gender, int entityType, int alliance,
                                   std::string name, bool weaponLoad)
    : UI_DummyEntity(uid, cid, classCid, gender, entityType, alliance, std::move(name)) {
  SetWeaponLoad(weaponLoad);
}

// Replaces the inherited steps and does not call them. An own weapon that is not wanted comes off
// before dress(), so that the slot is empty when the clothes are chosen. Without a class row it
// stops before the callback.
void UI_DummyPCEntity::LoadedCall() {
  if (kv_EquipItemStatus* worn = EquipItemStatus(); worn && !isWeaponLoad())
    if (const kv_WornItem* weapon = worn->GetEquipSlotItem(ItemEquipSlotType::Weapon)) worn->UnEquipItem(weapon->uid);
  dress();
  if (!classRow()) return;
  onLoadToInit();
  callLoadComplete();
}

void UI_DummyPCEntity::onDress() {
  ReLoadBaseModel();
  onLoadEquipItemRes();
}

// --- The character that is being made ---

namespace {

// Null when a row is missing.
const kv_ClassResourceInfoType* lookOf(const kv_CharacterMakingInfoType& body) {
  return qd_EntityHelper::FindClassResourceInfo(kv_DataFactory::Class().Get(body.m_cidBaseClass), body.m_eGender);
}

}  // namespace

UI_CharacterMakingEntity::UI_CharacterMakingEntity(int classCid, int gender, std::string name)
    : UI_DummyEntity(0, 0, classCid, gender, EntityType::USER, AllianceType::None, std::move(name)) {}

void UI_CharacterMakingEntity::onLoadClassRes() {
  if (const kv_ClassResourceInfoType* const look = classResource())
    TryToEquipFile(look->m_EquipResource.m_Resource_BodyEquip);
}

// The chosen parts go on after the clothes. The class is passed over because it is the body
// itself, which came with the model. Get() finds each row here, as ChangeMaking() stores only ids
// that it has looked up.
void UI_CharacterMakingEntity::onDress() {
  UI_DummyEntity::onDress();
  for (const auto& [category, making] : m_MakingMap)
    if (category != CharacterMakingCategoryType::Class)
      TryToEquipItemAppearance(kv_DataFactory::CharacterMaingInfo().Get(making)->m_cidItemAppearance);
}

bool UI_CharacterMakingEntity::ChangeMaking(int makingId) {
  const kv_CharacterMakingInfoType* const part = kv_DataFactory::CharacterMaingInfo().Get(makingId);
  if (!part) return false;
  const int category = part->m_eCategoryType;
  if (const auto chosen = m_MakingMap.find(category); chosen != m_MakingMap.end() && chosen->second == makingId)
    return false;
  // A body that cannot be changed is not recorded, so the same choice can be tried again.
  if (category == CharacterMakingCategoryType::Class && !changeBody(*part)) return false;
  m_MakingMap[category] = makingId;
  // After a new body dressing has to wait for the model. Parts chosen earlier stay in the map and
  // go onto that body too.
  if (category != CharacterMakingCategoryType::Class) dress();
  return true;
}

// Its clothes follow when its model has loaded.
bool UI_CharacterMakingEntity::changeBody(const kv_CharacterMakingInfoType& body) {
  const kv_ClassResourceInfoType* const look = lookOf(body);
  if (!look) return false;
  TryToUnEquipAll();
  Stats().Set(kv_EStatsBasic::CLASS_TYPE, int(body.m_cidBaseClass));
  Stats().Set(kv_EStatsBasic::GENDER, int(body.m_eGender));
  Load(look->m_ModelResource.m_Simple_BinFile);
  return true;
}
