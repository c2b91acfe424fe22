/*
 * Celebrates a dragon that has risen a tier. Opening it starts the READY phase with an effect;
 * when that ends, the FINISH phase fades the dragon in and plays the title effect, whose end
 * reveals the details and the close button. The callbacks check m_eEffectState, so those that
 * arrive after the screen has closed do nothing. Closing by the button brings the farm up to date.
 */
#include "game/growth/dragon/dragon_tier_up_screen.h"

#include "base/align_type.h"
#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/dragon_tables.h"
#include "effect/effect_mgr.h"
#include "engine/vars.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/characters/dragon_fillers.h"
#include "game/growth/dragon/dragon_hooks.h"
#include "game/scenes/icon_defs.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/controls/entity_renderer.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"
#include "world/entities/fsm_entity.h"

using namespace qd_UIDataSettingHelper;
using V = kv_ConstVars;

namespace {

constexpr std::uint32_t COOL_TIME_TID = 7120176;

// The icon depends on both the element and the tier, so it has to be set anew after a rise.
void showTierIcon(const Panel& panel, std::string_view id, const kv_DragonFormInfoType& form) {
  panel.icon(id, IconType::ELEMENTAL,
             kv_ElementalIconDef::ConvToTierIcon(form.m_eDP_Elemental_Type, form.m_nDP_Tier_Level));
}

// Of the popup that the details open.
void fillDetails(const Panel& panel) {
  const kv_DragonFormInfoType* const form = GetDragonFormInfo();
  const auto stats = form ? dragonStats(*form, kv_UserDB::UserStatusModel().DragonLv()) : std::nullopt;
  // Without a form, or without stats for the present level, the popup keeps the contents it was
  // opened with.
  if (!stats) return;
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  showDragonModel(panel, "dragon_entity_model", *form);
  SetDragonStatInfo(panel, *stats);
  panel.text("label_dragon_name", localText(form->m_nName_TID));
  showTierIcon(panel, "icon_element", *form);
  panel.text("label_cooltime", localText(COOL_TIME_TID));
  panel.text("label_level", levelText(player.DragonLv()));
  panel.text("label_tier", localText(kv_ConstTIDs::DRAGONTIER_TID) + std::to_string(player.DragonTier()));
}

}  // namespace

void DragonTierUpSucessEffect_UI::InitializedCall() {
  isPatternBG = true;
  SetFullScreen(true);
  modeless = false;  // the farm and the menu are still open underneath
  // Has to precede setDetailInfoGroupVisible, which already uses m_model.
  bind("entity_dragon", m_model);
  onClick("btn_dragoninfo", [this] { openDetailInfo(); });
  onClick("btn_close", [this] { closeUI(); });
  SetEnableUI(FindCustomId("btn_skip"), false);
  setDetailInfoGroupVisible(false);
  // A group of one by one in the middle of the screen, which serves as the anchor and owner of the
  // effects. Stopping everything it owns ends them together.
  m_dummyEffectBindGroup = kv_ControlFactory::Create<kv_Group>();
  m_dummyEffectBindGroup->setWidth(1), m_dummyEffectBindGroup->setHeight(1);
  m_dummyEffectBindGroup->setAlign_h(kv_EAlignType::CENTER);
  m_dummyEffectBindGroup->setAlign_v(kv_EAlignType::MIDDLE);
  AddChild(m_dummyEffectBindGroup);
}

// Without the base's step: the state monitor only hears of its closing.
void DragonTierUpSucessEffect_UI::ActivedCall() {
  // The screen can be opened again, so the fade and the pictures go back to their beginning.
  entityAlpha = 0;
  Set_UIControlVisible("image_bg_tierup_finish", true);
  Set_UIControlVisible("image_bg_tierup_ready", false);
  Set_UIControlVisible("image_bg_tierup_imagefont", false);
  setDetailInfoGroupVisible(false);
  if (!setDragonModelInfo()) {
    qd_EventHelper::DispatchEvent(0, {this, [this] { close(); }});  // it cannot close while it opens
    return;
  }
  // Set before the effect is played, because dragonModelOnVisible does nothing in another phase.
  m_eEffectState = READY;
  kv_EffectMgr::INST->PlayFromKey(m_dummyEffectBindGroup.get(), V::DRAGON_TIERUP_READY, DepthType::front,
                                  {.leaving = {this, [this] { dragonModelOnVisible(); }}});
}

// The effects that end here call back, but their phase is over.
void DragonTierUpSucessEffect_UI::DeActivatingCall() {
  m_eEffectState = NONE;
  kv_CoreLayerUI::DeActivatingCall();
  if (!kv_EffectMgr::INST) return;
  kv_EffectMgr::INST->StopOwner(m_dummyEffectBindGroup.get());
  kv_EffectMgr::INST->StopOwner(FindCustomId("image_bg_tierup_imagefont"));
}

// The dragon, its details and the close button appear together, so the player cannot close by that
// button before the show is over.
void DragonTierUpSucessEffect_UI::setDetailInfoGroupVisible(bool isShown) {
  m_model->setVisible(isShown);
  Set_UIControlVisible("group_detailinfo", isShown);
  SetEnableUI(FindCustomId("btn_close"), isShown);
}

bool DragonTierUpSucessEffect_UI::setDragonModelInfo() {
  constexpr double PLACE = 0.4;  // of the design screen's height
  const kv_DragonFormInfoType* const form = GetDragonFormInfo();
  if (!form) return false;
  auto& name = FindCustomId_Safety<kv_TextLabel>("label_dragonlabel");
  name.setText(localText(form->m_nName_TID));
  // The text field needs its gutter on both sides, and rounding up keeps the last letter from
  // being cut: a text of 80.3 with a gutter of 2 gives 85.
  name.setWidth(kv_ToInt(std::ceil(name.Field().textWidth() + 2 * platform::TextField::GUTTER)));
  showTierIcon(this, "icon_dragon_element", *form);
  showDragonModel(this, "entity_dragon", *form);
  // The model is moved down by its own height, so that dragons of different sizes are placed
  // alike: a design height of 720 and a dragon of 200 give 288 + 200 = 488. This needs the entity,
  // which showDragonModel has just set.
  if (const IUIEntity* const dragon = m_model->GetTargetEntity())
    m_model->setLocal_y(int(PLACE * kv_Vars::NO_SCALE_SCREEN_HEIGHT + dragon->ViewAABB()->height));
  return true;
}

void DragonTierUpSucessEffect_UI::dragonModelOnVisible() {
  if (m_eEffectState != READY) return;
  m_eEffectState = FINISH;
  m_model->setVisible(true);
  // Starts at 0, so the model is visible but still transparent; Update fades it in from here.
  m_model->LocalColor().setAlpha(entityAlpha);
  kv_CoreControl& title = FindCustomId_Safety("image_bg_tierup_imagefont");
  title.setVisible(true);
  kv_EffectMgr::INST->PlayFromKey(m_dummyEffectBindGroup.get(), V::DRAGON_TIERUP_FINISH_01, DepthType::front);
  // Moves the effect to the middle of the title, whatever its size.
  const kv_Matrix3D middle = kv_Matrix3D::translation(title.width() / 2.0, title.height() / 2.0, 1);
  kv_EffectMgr::INST->PlayFromKey(&title, V::DRAGON_TIERUP_FINISH_FONTEFFECT, DepthType::front,
                                  {.matrix = &middle, .leaving = {this, [this] {
                                                                    // Stopping the effect while the screen closes also
                                                                    // leads here, and must not bring the details back.
                                                                    if (m_eEffectState == FINISH)
                                                                      setDetailInfoGroupVisible(true);
                                                                  }}});
}

void DragonTierUpSucessEffect_UI::Update(double elapsed) {
  constexpr double FADE_SECONDS = 0.5;
  kv_CoreLayerUI::Update(elapsed);
  if (m_eEffectState != FINISH || entityAlpha >= 1) return;
  // Goes by time and not by frames: with 0.1 seconds a frame the dragon is opaque after five. The
  // limit keeps a long frame from passing 1, where the fade ends.
  entityAlpha = std::min(entityAlpha + elapsed / FADE_SECONDS, 1.0);
  m_model->LocalColor().setAlpha(entityAlpha);
}

void DragonTierUpSucessEffect_UI::openDetailInfo() {
  if (kv_CoreLayerUI* const content = InfoPopup().open(V::DRAGON_TIERUP_RESULT_POPUP)) fillDetails(content);
}

void DragonTierUpSucessEffect_UI::closeUI() {
  close();
  const auto farm = kv_WakeScreen<DragonFarmReceiver>(UIFileCID::DragonFarm);
  if (!farm) return;
  // The tier is new, so the farm has to leave the panel for raising it, and EndPromote then
  // redraws the dragon with empty slots.
  farm->CheckPromoteDragonTierAndDragonUp();
  farm->EndPromote();
}
