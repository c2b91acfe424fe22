/*
 * Fills the controls of one worn item and plays a repeating effect round its icon after a repair
 * or while a bonus lasts. bind comes first, since it stores the layout and icon that show uses;
 * show may then be called again for each change. m_effect holds the running effect, or -1.
 */
#include "game/items/stores/sharpness_slot.h"

#include "data/constants/const_vars.h"
#include "data/tables/items/item_tables.h"
#include "effect/effect_mgr.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/scenes/panel.h"
#include "ui/text/text_label.h"

using namespace qd_UIDataSettingHelper;

void SharpnessSlot::bind(kv_CoreLayerUI& layout, std::uint32_t slash, std::string name) {
  m_layout = &layout;
  m_slash = slash;
  m_name = std::move(name);
  m_icon = &layout.FindCustomId_Safety(m_name.empty() ? "icon_item" : "icon_" + m_name);
}

// With the name "weapon", "label_" and "sharpness_has" give label_weapon_sharpness_has; without a
// name, label_sharpness_has.
std::string SharpnessSlot::id(const char* prefix, const char* part) const {
  return m_name.empty() ? std::string(prefix) + part : std::string(prefix) + m_name + '_' + part;
}

void SharpnessSlot::show(const SharpnessData& data) {
  constexpr unsigned BLUNT = 0x7F2201, SHARP = 0x423120, REPAIRED = 0x397408;
  // Comes before the return for an empty place, which would otherwise leave the old item's effect
  // running.
  stopEffect();
  const Panel panel = m_layout;
  const kv_ItemBaseInfoType* const row = data.item ? data.item->itemInfo() : nullptr;
  panel.enable(m_name.empty() ? "icon_item" : "icon_" + m_name, row);
  panel.show(id("img_", "cover"), !row);
  panel.show(id("img_", "selected_bg"), row && data.m_can_repair);
  panel.show(id("img_", "selected"), row && data.m_can_repair && data.m_selected);
  for (const char* const label : {"sharpness_text", "sharpness_has", "sharpness_need"})
    panel.show(id("label_", label), row);
  if (!row) return;
  if (auto* const icon = dynamic_cast<kv_ItemIcon*>(m_icon.get())) icon->Set_ItemBase(data.item.get());
  // The wear is tinted once more, so that it shows more strongly here.
  qd_UIHelper::SetItemStateColor(m_icon.get(), nullptr, nullptr, 0, row->m_cidKey, data.item->itemUID());
  if (auto* const label = panel.find<kv_TextLabel>(id("label_", "sharpness_has"))) {
    // Tests whether repaired has a value, not which: a repair without a bonus also gets this
    // colour.
    label->DefaultFormat().color = data.repaired ? REPAIRED : data.m_can_repair ? BLUNT : SHARP;
    label->setText(std::to_string(data.item->Sharpness()));
  }
  panel.text(id("label_", "sharpness_need"), localText(m_slash) + std::to_string(row->m_nSharpness_Value));
  showEffect(data);
}

void SharpnessSlot::showEffect(const SharpnessData& data) {
  constexpr double SIZE = 1.15;
  if (!kv_EffectMgr::INST || !(data.repaired || data.isOverfull)) return;
  // Without a value only isOverfull can have led here, so it counts as a bonus.
  const int effect = data.repaired.value_or(true) ? kv_ConstVars::LAYERREPAIRRESULT_EFF_BONUS_COMPLETE
                                                  : kv_ConstVars::LAYERREPAIRRESULT_EFF_COMPLETE;
  // A row is cut off at its edge, so the list's holder draws what shines round its icon.
  kv_CoreControl* owner = m_icon.get();
  double x = owner->width() / 2.0, y = owner->height() / 2.0;
  // Carries the icon's centre up to three parents: a centre at 20 in an icon that stands at 10
  // becomes 30 in its parent. The position is added before owner moves up.
  for (int levels = m_name.empty() ? 3 : 0; levels > 0 && owner->Parent(); --levels) {
    x += owner->local_x(), y += owner->local_y();
    owner = owner->Parent();
  }
  kv_Matrix3D place = kv_Matrix3D::translation(x, y);
  place.prependScale(SIZE, SIZE, 1);
  kv_EffectMgr::INST->RegistFromKey(effect);
  // It repeats until stopped, so its number must be kept for stopEffect.
  m_effect = kv_EffectMgr::INST->PlayFromKey(owner, effect, DepthType::front, {.matrix = &place, .repeat = true});
}

void SharpnessSlot::stopEffect() {
  // Forgets the number first, so a second call does nothing.
  const int effect = std::exchange(m_effect, -1);
  if (kv_EffectMgr::INST && effect != -1) kv_EffectMgr::INST->Stop(effect);
}
