/*
 * Builds the popup that lists the player's buffs and gives the icon, name and description of a
 * buff to whoever shows one. OpenPopup makes one Bubble and shares it among all rows and the click
 * handler of the popup. A tap on a tile fills and places the bubble through show, and a tap that
 * shows nothing new closes it through onClick. Names and descriptions come from the buff's row in
 * the data table.
 */
#include "game/fillers/buffs/buff_popup.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/scenes/panel.h"
#include "player/buff_models.h"
#include "player/user_db.h"
#include "ui/controls/group.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::SetEnableUI;

namespace {

// The description of one popup.
class Bubble {
 public:
  // Takes the group only weakly: rows and the click handler hold the bubble, and none of them
  // should keep the group alive through it.
  explicit Bubble(kv_Group& group) : m_group(&group) { SetEnableUI(&group, false); }

  // In the right half of the view it opens to the left.
  void show(const std::string& text, kv_Point at) {
    const auto group = m_group.lock();
    if (!group) return;
    const auto& parts = group->Children();
    // The label is expected as the second child; a group built otherwise opens with the text it
    // has.
    if (auto* label = parts.size() > 1 ? dynamic_cast<kv_TextLabel*>(parts[1].get()) : nullptr) label->setText(text);
    const auto inView = group->LocalToGlobal(at);
    // The side is decided in the view's coordinates, the move is made in those of the group. In a
    // view 1280 wide, a spot at 800 lies beyond 640, so the group shifts left by its own width.
    if (inView && inView->x > kv_EngineINST->GetViewPort().width / 2) at.x -= group->width();
    group->MoveTo(kv_ToInt(at.x), kv_ToInt(at.y));
    group->setVisible(true);
    // The same tap reaches onClick after the tile. Without this mark the description would close
    // as soon as it opened.
    m_wasJustShown = true;
  }

  // Of the popup, which also hears the one on a tile.
  void onClick() {
    // Reads and clears the mark in one step, so just one click is let through and the next one
    // closes the description.
    if (!std::exchange(m_wasJustShown, false)) SetEnableUI(m_group.lock().get(), false);
  }

 private:
  kv_Weak<kv_Group> m_group;
  bool m_wasJustShown = false;
};

struct BuffRow {
  CBuffData buffdata;
  // Shared by all rows, so a new description replaces the one before it.
  std::shared_ptr<Bubble> desc;
};

class kv_TileBuff final : public kv_TileControl {
  void setData(kv_ListItem item) override {
    kv_TileControl::setData(item);
    const BuffRow* row = dataAs<BuffRow>();
    SetEnableUI(this, row != nullptr);
    if (!row) return;
    Set_UIIcon_Category_Index("icon_buff", "ETC_64", buffIcon(row->buffdata));
    Set_UILabelText("label_name", buffName(row->buffdata));
  }
  void OnClick() override {
    const BuffRow* row = dataAs<BuffRow>();
    const std::string text = row ? buffDescription(row->buffdata) : "";
    // Nothing is shown for an empty text. The mark stays unset, so the popup's own click then
    // closes a description that was still open.
    if (text.empty()) return;
    const kv_Point at = localpos();
    row->desc->show(text, {at.x + kv_ConstVars::TILEBUFF_OFFSET_X, at.y + kv_ConstVars::TILEBUFF_OFFSET_Y});
  }
};

}  // namespace

int buffIcon(const CBuffData& buff) {
  using V = kv_ConstVars;
  switch (buff.m_stype) {
    case kv_BuffModel::MONEY:
      return V::COMMON_ICON_BUFF_BREMUP;
    case kv_BuffModel::EXPERIENCE:
      return V::COMMON_ICON_BUFF_EXPUP;
    case kv_BuffModel::NO_WEAR:
      return V::COMMON_ICON_BUFF_SHARPESS_NOT_DEC;
    case kv_BuffModel::REINFORCEMENT:
      return V::COMMON_ICON_BUFF_FELLOW_CLSLLVUP_GREATE;
    case kv_BuffModel::COMBINATION:
      return V::COMMON_ICON_BUFF_FELLOW_BASELVUP_GREATE;
    case kv_BuffModel::DRAGON_FARM:
      return V::COMMON_ICON_BUFF_DRAGONFORM_LVUP_GREATE;
    case kv_BuffModel::ATTACK:
      return V::COMMON_ICON_BUFF_ATKUP;
    case kv_BuffModel::DEFENCE:
      return V::COMMON_ICON_BUFF_DEFUP;
    case kv_BuffModel::MAX_HP:
      return V::COMMON_ICON_BUFF_HPUP;
    default:
      return -1;
  }
}

std::string buffName(const CBuffData& buff) {
  const auto* row = kv_DataFactory::BuffInfo().Get(buff.m_stype);
  return row ? kv_TextL10N::INST().Get(std::uint32_t(row->m_nName_TID)) : "";
}

std::string buffDescription(const CBuffData& buff) {
  const auto* row = kv_DataFactory::BuffInfo().Get(buff.m_stype);
  // Values are kept in hundredths: 1500 is written as 15.
  return row ? kv_TextL10N::INST().GetFormat(std::uint32_t(row->m_nDescription_TID), buff.m_nvalue / 100.0) : "";
}

void ApplyBuffInfoPopupHelper::OpenPopup() {
  kv_CoreLayerUI* content = InfoPopup().open(kv_ConstVars::APPLYBUFFINFO_RES_POPUP);
  if (!content) return;
  const auto bubble = std::make_shared<Bubble>(content->FindCustomId_Safety<kv_Group>("group_desc_txt"));
  // The handler owns a share of the bubble, which therefore lives on even when the list has no
  // rows.
  content->setEvt_click([bubble] { bubble->onClick(); });

  std::vector<BuffRow> rows;
  // The rows hold copies of the buffs, so a popup that is open keeps the list as it was when it
  // opened.
  for (const CBuffData& buff : kv_UserDB::BuffModel().GetBuffListData()) rows.push_back({buff, bubble});
  auto& list = content->FindCustomId_Safety<kv_ListControl>("list_buff");
  list.setItemRendererClass<kv_TileBuff>();
  list.DataProvider().Set(rows);
  list.horizontalScrollPolicy = kv_ListControl::SCROLL_POLICY_OFF;

  if (auto* none = content->FindCustomId<kv_TextLabel>("label_nobuff")) {
    // The label must not catch taps that are meant for what lies beneath it.
    none->SetInputEnable(false);
    if (rows.empty()) none->setVisible(true);
  }
}
