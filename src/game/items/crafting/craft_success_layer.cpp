/*
 * Plays the show of a building at work. play() creates the window and a Step_CraftSucessEffect,
 * and gives the window its building. Update() then moves the building and counts the time, and
 * when that is up it tells the step to leave. The function that play() leaves with the step
 * destroys the window and calls the caller's end.
 */
#include "game/items/crafting/craft_success_layer.h"

#include "base/maths/math_helper.h"
#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/world/building_tables.h"
#include "engine/core_engine.h"
#include "game/actors/entities/local_entity.h"
#include "game/items/crafting/step_craft_success_effect.h"
#include "render/render_stacks.h"
#include "ui/ui_mgr.h"
#include "world/entities/uid_range.h"

namespace {

// The building is an entity made for this window alone, with a fresh id from the range for props.
// Without a row for its look it is returned with nothing loaded.
kv_Ref<kv_FsmEntity> buildingAtWork(const kv_BuildingLevelInfoType& level) {
  constexpr std::uint32_t WORKING = kv_FsmType::MakeAnimationType(kv_FsmType::WORKING, 0);
  auto building = kv_MakeEntity<Local_CoreEntity>(kv_UID_RANGE::NewNextEmptyUID(EntityType::PROP),
                                                  level.m_cidBuildingCID, EntityType::PROP, AllianceType::None);
  if (const auto* const look = kv_DataFactory::Prop().Get(level.m_cidResourceProp_Top))
    building->Load(look->m_Prop_Resource);
  building->SetCurStateType(kv_FsmType::WORKING, WORKING);
  building->Reset_Animation(WORKING, 1, true);
  return building;
}

}  // namespace

void LayerCraftSucessUI::play(const kv_BuildingLevelInfoType& level, kv_Call<> ended) {
  kv_Ref<Step_CraftSucessEffect> show = kv_EngineINST->FindFromClass<Step_CraftSucessEffect>();
  // A show that is already running keeps its window and building, and level is not used then; just
  // the function for its end is replaced below.
  if (!show) {
    const auto window = kv_UIMgr::INST->CreateUI_Immediately<LayerCraftSucessUI>(
        kv_ConstVars::CRAFTSTORE_RES_CRAFTSUCCESS, UILayerGroup::TOP);
    // Without a window there is no show to wait for, so the caller goes on at once.
    if (!window) return ended();
    show = kv_Make<Step_CraftSucessEffect>(window->GetID());
    const auto building = buildingAtWork(level);
    show->PlayDarkness(0.6, building.get());
    kv_EngineINST->Enter(show);  // which puts the window into the middle
    window->setHomebuilding(building);
  }
  // Captures the window's id and not a pointer, because the window may be gone by then; in that
  // case just the end is called.
  show->setFunctionComplete([id = show->layerId(), ended = std::move(ended)] {
    if (kv_CoreLayerUI* const window = kv_UIMgr::INST->Find(id)) kv_UIMgr::INST->Destroy(window);
    ended();
  });
}

void LayerCraftSucessUI::dispose() {
  // The field is emptied before the building is disposed of, so no later call can reach it through
  // the window. The temporary reference keeps it alive until the call returns.
  kv_SafeDispose(std::exchange(m_building, nullptr).get());
  kv_CoreLayerUI::dispose();
}

void LayerCraftSucessUI::SetInitData() {
  m_seconds = 0;
  setOpacity(1);
}

// The opacity is also kept in a field, because Render() draws the building separately and has to
// apply it there.
void LayerCraftSucessUI::setOpacity(double opacity) {
  m_opacity = opacity;
  LocalColor().setAlpha(opacity);
}

void LayerCraftSucessUI::setHomebuilding(kv_Ref<kv_FsmEntity> building) {
  m_building = std::move(building);
  const kv_CoreControl& foot = FindCustomId_Safety("group_building_pos");
  // Read once and in global coordinates, so the window must already stand in its place. If there
  // is no such position, the building starts from 0, 0.
  m_buildingPos = foot.LocalToGlobal(foot.localpos()).value_or(kv_Point{});
  m_buildingPos.y -= kv_ConstVars::LAYERCRAFTSUCCESS_BUILDING_POS_OFFSET_Y;
}

void LayerCraftSucessUI::Update(double elapsed) {
  constexpr int BELOW_TOP = 25, SPEED = 3;
  kv_CoreLayerUI::Update(elapsed);
  if (m_building && !m_building->IsGone()) {
    m_building->Update(elapsed);
    // Each frame covers a part of the way that is left: after 0.02 seconds that part is 0.06, so a
    // building at 300 with its goal at 200 moves to 294.
    m_buildingPos.y = qd_MathHelper::lerp(m_buildingPos.y, local_y() + BELOW_TOP, elapsed * SPEED);
  }
  if (m_seconds <= kv_ConstVars::LAYERCRAFTSUCCESS_BUILDING_ANI_TIME) showProgress(elapsed);
}

void LayerCraftSucessUI::showProgress(double elapsed) {
  m_seconds += elapsed;
  const int dots = kv_ToInt(m_seconds / kv_ConstVars::LAYERCRAFTSUCCESS_TIME_PER_ONE_COMMA);
  // The lower limit matters, as a negative number would turn into a huge length.
  Set_UILabelText("label_progressing", std::string(std::size_t(std::max(dots, 0)), '.'));
  if (m_seconds <= kv_ConstVars::LAYERCRAFTSUCCESS_BUILDING_ANI_TIME) return;
  // Starting again from 0 keeps the next frames from calling ForceLeave() again while the step is
  // still there.
  m_seconds = 0;
  if (auto* const show = kv_EngineINST->FindFromClass<Step_CraftSucessEffect>()) show->ForceLeave();
}

void LayerCraftSucessUI::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  constexpr double SCALE = 0.35;
  kv_CoreLayerUI::Render(renderer, args);
  if (!m_building) return;
  const kv_Pushed pushed;
  // The translation comes before the scale, so the position stays in unscaled units and just the
  // building shrinks.
  kv_MatrixStack::Current().prependTranslation(m_buildingPos.x, m_buildingPos.y, 1);
  kv_MatrixStack::Current().prependScale(SCALE, SCALE);
  kv_ColorStack::Current().setAlpha(m_opacity);
  m_building->Render(renderer);
}
