/*
 * Dresses a user's actor after loading, sets its speeds, makes its face image and draws the label
 * over its head. LoadedCall() sets the order: a dragon just keeps its own model times, anyone else
 * is dressed first and then gets snapshot, times and speeds. The face image is reserved as a later
 * event, kept in m_snapshot and announced to listeners once it is drawn. RenderGUI() depends on
 * none of this except the actor's visibility and position.
 */
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "game/actors/actor_events.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/actors/players/net_user.h"
#include "model/mesh_ani.h"
#include "model/model.h"
#include "player/items/equip_helper.h"
#include "player/items/equip_model.h"
#include "player/progress/mission_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "ui/text/text_label.h"

namespace {

constexpr int USUAL_MOVE_SPEED = 300;
constexpr kv_TextureFit SNAPSHOT_FIT{qd_ShaderHelper::BEST_QUALITY | qd_ShaderHelper::SCALE_DOWN, 256};
constexpr double HEADER_GAP = 10;

// An item and its look have the same name.
bool isWeaponOfOtherClass(int appearanceCid, int classCid) {
  // Goes from appearance ID to name and from that name to the item ID.
  const int itemCid = ItemCID::names().value(ItemAppearanceCID::names().name(appearanceCid));
  const kv_ItemBaseInfoType* const item = kv_DataFactory::ItemBaseInfo().Get(itemCid);
  // An item without a row, or one that requires class 0, suits everybody. With a required class of
  // 3, a user of class 5 gets true and one of class 3 gets false.
  return item && item->m_eItem_Category == ItemCategoryType::Equipment && item->m_cidRequire_Class != 0 &&
         item->m_cidRequire_Class != classCid;
}

}  // namespace

// --- Loading ---

void Net_User::LoadedCall() {
  onLoadToInit();
  if (isShownAsDragon()) return keepModelTimes(kv_EModelTimeCategory::E_DRAGON);
  dress();
  // Without a class row the actor stays dressed, but gets no snapshot, times or speeds here.
  if (!classRow()) return;
  TrySnapshot();
  keepModelTimes(kv_EModelTimeCategory::E_NORMAL);
  fillAttackRunTimes();
  fillMoveSpeeds();
}

// Both speeds are the model's walking speed plus what the class adds: 280 and 20 make 300. Without
// walking data both are USUAL_MOVE_SPEED and the class adds nothing. The actor starts out at the
// normal speed, not the combat one.
void Net_User::fillMoveSpeeds() {
  const kv_ModelTimeData* const walk =
      ModelTimeContainer().GetTimeData(kv_EModelTimeCategory::E_NORMAL, ModelStateType::Move, 0);
  const kv_BasicPhysicalType added = m_classInfo ? m_classInfo->m_Class_Physical : kv_BasicPhysicalType();
  Stats().Set(kv_EStatsBasic::NORMAL_MOVE_SPEED,
              walk ? walk->moveSpeed + added.m_nNormal_Move_Speed : USUAL_MOVE_SPEED);
  Stats().Set(kv_EStatsBasic::COMBAT_MOVE_SPEED,
              walk ? walk->moveSpeed + added.m_nCombat_Move_Speed : USUAL_MOVE_SPEED);
  setSpeed(Stats().GetInt(kv_EStatsBasic::NORMAL_MOVE_SPEED));
}

void Net_User::dress() {
  if (!isShownAsDragon()) Net_CoreEntity::dress();
}

void Net_User::onDress() {
  ReLoadBaseModel();
  onLoadEquipItemRes();
}

bool Net_User::TryToEquipItemAppearance(int appearanceCid) {
  const kv_UserStatusModel& user = kv_UserDB::UserStatusModel();
  // The class at hand is that of the user in kv_UserDB, so it can judge that user's own actor and
  // nobody else's.
  if (ID() == user.UID() && isWeaponOfOtherClass(appearanceCid, user.ClassCID())) return false;
  return Net_CoreEntity::TryToEquipItemAppearance(appearanceCid);
}

void Net_User::onLoadEquipItemRes() {
  const kv_ClassResourceInfoType* const resource = classResource();
  if (!resource) return;
  const kv_EquipItemBase* const weapon =
      kv_UserDB::EquipModel().GetEquipItemFromSlotType(ID(), ItemEquipSlotType::Weapon, true);
  // With an empty weapon slot, or a weapon that does not pass the check, the class's own default
  // is shown, so the hands are not left without a choice.
  if (weapon && qd_EquipHelper::IsEquipableOnPC(weapon->itemInfo())) qd_EquipHelper::TryEquipResource(*this, *weapon);
  else TryToEquipItemAppearance(resource->m_EquipResource.m_cidItemAppearance_Weapon);
  wearItems();
}

// --- The face image ---

void Net_User::TrySnapshot() {
  // The work is put off as an event, so _trySnapshot() has to ask again whether the actor and its
  // model are still there.
  if (kv_UserDB::MissionModel().IsRunningMission())
    kv_ResourceFactory::ReserveEvent({this, [this] { _trySnapshot(); }});
}

void Net_User::_trySnapshot() {
  if (IsGone() || !IsModelReady()) return;
  // The first call makes the image and leaves the announcement to the callback. Later calls
  // announce the one that exists, though not while transformed. If none could be made, m_snapshot
  // stays null and the next call tries again.
  if (!m_snapshot) m_snapshot = makeSnapshot(m_model->Core()->SnapBox(), {this, [this](int) { announceSnapshot(); }});
  else if (!IsTransformed()) announceSnapshot();
}

kv_Ref<kv_TextureProxy> Net_User::makeSnapshot(const kv_Rectangle& box, kv_Call<int> drawn) {
  kv_Resource_MeshANI* const portrait =
      m_model ? m_model->Get(kv_FsmType::MakeAnimationType(kv_FsmType::SNAPSHOT, 0), kv_eDIR::LEFTDOWN) : nullptr;
  if (!portrait || box.isEmpty() || !kv_Context3DManager::INST) return nullptr;
  // The texture is drawn again after a lost context, so it shares the clothes.
  const std::shared_ptr<const kv_IRenderableArgs> clothes(m_EquipArgs.get(), [held = m_EquipArgs](const auto*) {});
  // The deleter of the clothes frees nothing itself: its captured copy of m_EquipArgs holds them
  // for as long as the snapshot keeps the pointer.
  return kv_Context3DManager::INST->CreateSnapshot({portrait, clothes, box, nullptr}, SNAPSHOT_FIT,
                                                   {.restored = std::move(drawn)});
}

void Net_User::announceSnapshot() { dispatchEventWith(kv_EventType_NetEntity::UPDATE_SNAPSHOT, m_snapshot); }

void Net_User::CleanSnapshot() {
  // The member is null before dispose() runs, so a second call does nothing and a later
  // _trySnapshot() makes a new image.
  if (const auto snapshot = std::exchange(m_snapshot, nullptr)) snapshot->dispose();
}

// --- Over its head ---

void Net_User::RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (IsGone() || !Visible()) return;
  GetHeadNumObj().RenderMark(renderer, *this);
  kv_TextLabel* const label = HeaderText();
  if (!label) return;
  const kv_Pushed pushed;
  kv_ColorStack::Current().concatAlpha(LocalAlpha());
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  // Order matters: each prepended step works in the space left by those before it, so the offsets
  // after the scaling are in the actor's local units.
  matrix.prependTranslation(ScreenPosition().x, ScreenPosition().y);
  matrix.prepend(LocalMatrix());
  matrix.prependScale(LocalScale().x, LocalScale().y);
  const kv_Vector3D top = GetLocalPosFromUV(0, 1).value_or(kv_Vector3D());
  // The gap grows with the scene: at a scaling of 2 the label stands 20 above the top, and without
  // a scene 10.
  matrix.prependTranslation(top.x, top.y - HEADER_GAP * (kv_RunningScene() ? kv_RunningScene()->GetSceneScaling() : 1));
  const platform::TextField& field = label->Field();
  // The right margin would push the text off centre. A text width of 87 with a margin of 2 leaves
  // 85, and half of that is cut to a shift of 42.
  const double width = field.textWidth() - label->DefaultFormat().rightMargin.value_or(0);
  matrix.prependTranslation(-std::trunc(width / 2), -std::trunc(field.textHeight() / 2));
  label->Render(renderer, args);
}
