/*
 * Collects the numbered groups of a row and hands them out one after another. find keeps the
 * usable groups, clear hides them and starts again at the first, and each add takes the next free
 * one through next; so a refresh is clear, then the adds in the order of display.
 */
#include "game/battle/hud/mark_row.h"

#include "data/data_factory.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "game/actors/skills/skill_records.h"
#include "game/scenes/panel.h"
#include "ui/screens/layer_ui.h"

void MarkRow::find(const kv_CoreLayerUI& panel, std::string_view id, int count, int iconPlace, int textPlace) {
  using qd_UIDataSettingHelper::childAt;
  m_marks.clear();
  for (int i = 0; i < count; ++i) {
    kv_CoreControl* const group = panel.FindCustomId(std::string(id) + std::to_string(i));
    const Mark mark{group, childAt<kv_Icon>(group, std::size_t(iconPlace)),
                    childAt<kv_TextLabel>(group, std::size_t(textPlace))};
    // With textPlace -1 a group needs only its icon. The add for state effects writes a text, so
    // its row must be found with a text place.
    if (mark.icon && (mark.text || textPlace < 0)) m_marks.push_back(mark);
  }
}

void MarkRow::clear() {
  m_used = 0;
  for (const Mark& mark : m_marks) mark.group->SetVisible_NoAnim(false);
}

const MarkRow::Mark* MarkRow::next() {
  if (m_used == m_marks.size()) return nullptr;
  const Mark& mark = m_marks[m_used++];
  mark.group->SetVisible_NoAnim(true);
  return &mark;
}

void MarkRow::add(int icon, std::string_view category) {
  const Mark* const mark = next();
  if (!mark) return;
  mark->icon->setCategory(category);
  mark->icon->index = icon;
}

void MarkRow::add(const kv_StateEffectHandle& effect, bool showsStack) {
  const int group = effect.GetEffect().GetStateEffectGroup().m_cidKey;
  const auto* const look = kv_DataFactory::VstateEffectGroupInfo().Get(group);
  // next is called only for an effect with an icon, or one without would show a group and use up
  // its place.
  const Mark* const mark = look && look->m_nIcon != 0 ? next() : nullptr;
  if (!mark) return;
  mark->icon->index = look->m_nIcon;
  mark->text->setText(showsStack ? std::to_string(effect.GetStack()) : "");
}
