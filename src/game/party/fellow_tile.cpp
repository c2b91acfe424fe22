/*
 * Holds the data of a fellow's row in a picker and draws its tile. The row keeps only the uid and
 * looks the record up when asked, so a fellow who has gone meanwhile gives null and the tile is
 * switched off. For one who is still there, setData fills in the fellow and leaves the marks to
 * showStatus.
 */
#include "game/party/fellow_tile.h"

#include "data/constants/const_tids.h"
#include "data/tables/characters/fellow_rows.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/characters/character_fillers.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"

using namespace qd_UIDataSettingHelper;

db_FellowData::db_FellowData(const CFellowData& shown) : uid(shown.m_FellowUID) {}

const CFellowData* db_FellowData::fellow() const { return kv_UserDB::FellowModel().GetFellowData(uid); }

const std::string& db_FellowData::name() const {
  const CFellowData* const shown = fellow();
  const auto* const row = fellowRow(shown);
  return localText(row ? row->m_Text_Info.m_nName_TID : 0);
}

void Party_Fellow_Tile::InitializedCall() {
  bind("panel_selected", m_frame);
  bind("panel_selected_effect", m_frameEffect);
  bind("group_status", m_formation);
  bind("group_status_partner", m_partner);
  bind("group_status_both", m_both);
  bind("group_selected", m_consumed);
  bind("label_header", m_header);
}

void Party_Fellow_Tile::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<db_FellowData>();
  const CFellowData* const fellow = row ? row->fellow() : nullptr;
  SetEnableUI(this, fellow != nullptr);
  // A fellow that isn't null also proves that row isn't null, which the lines below rely on.
  if (!fellow) return;
  SetFellowInfo(this, fellow);
  m_frame->setVisible(row->selected);
  // A row with selected false and consume 0 gets the effect without the frame.
  m_frameEffect->setVisible(row->selected || row->consume != -1);
  showStatus(*row);
}

void Party_Fellow_Tile::showStatus(const db_FellowData& row) {
  constexpr std::uint32_t SAME_KIND_TID = 7010431, CAN_TID = 7120178;
  using TID = kv_ConstTIDs;
  // Slot 0 is a real slot, so only -1 means that the fellow is no material.
  const bool isConsumed = row.consume != -1;
  m_consumed->setVisible(isConsumed);
  m_both->setVisible(!isConsumed && row.formation && row.partner);
  m_formation->setVisible(!isConsumed && row.formation && !row.partner);
  m_partner->setVisible(!isConsumed && row.partner && !row.formation);
  // Slots count from 0 but the player reads them from 1: consume 0 is shown as 1.
  if (isConsumed)
    Set_UILabelText("label_selected",
                    kv_TextL10N::INST().GetFormat(TID::PARTYFELLOWTILE_CONSUME_STATUS, row.consume + 1));
  if (row.formation) Set_UILabelText("label_status", localText(TID::PARTYFELLOWTILE_FORMATION_STATUS));

  m_header->setVisible(row.is_can || row.sacrifice);
  // When both flags are set, is_can decides the text.
  if (row.is_can || row.sacrifice) Set_UILabelText("label_header", localText(row.is_can ? CAN_TID : SAME_KIND_TID));
}
