/*
 * Lets the player choose class, hair, face and voice from lists, shows the choice on a preview
 * figure, then has the name checked and the character made. show offers the classes; a class
 * carries a gender, on which the rows of the other three lists depend. submit sends the name, a
 * good answer leads to make, and the answer to that leads through the friend code popup to
 * OnComplete, which ends the scene. One request lock serves both exchanges.
 */
#include "game/battle/prologue/character_making_screen.h"

#include "data/constants/const_tids.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/derived_tables.h"
#include "data/tables/items/item_tables.h"
#include "engine/core_engine.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/fillers/figures/dummy_entity.h"
#include "game/friends/friend_code_popup.h"
#include "game/login/login_load.h"
#include "game/scenes/forbidden_words.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/entity_renderer.h"
#include "ui/lists/list_control.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"
#include "world/actors/act_helper.h"

using Category = CharacterMakingCategoryType;
using qd_UIDataSettingHelper::localText;

namespace {

// Pairs a category with the name of its list in the screen's document. InitializedCall binds the
// lists from here, so a new category needs a row.
constexpr std::pair<int, const char*> LISTS[] = {{Category::Class, "list_class"},
                                                 {Category::Hair, "list_hair"},
                                                 {Category::Face, "list_face"},
                                                 {Category::Voice, "list_voice"}};

// A class sets the gender, so all of them are offered.
bool isOffered(int category, int gender, const kv_CharacterMakingInfoType& row) {
  return category == Category::Class || row.m_eGender == gender;
}

void playVoice(ItemAppearanceCID voice) {
  if (const auto* const row = kv_DataFactory::ItemAppearanceInfo().Get(voice))
    qd_ActHelper::PlayVoiceBySituation(row->m_vecVoiceAct[0].m_cidActCID,
                                       qd_ActHelper::StrToCidSituation("chara_make_end"));
}

}  // namespace

CharacterMaking_UI::~CharacterMaking_UI() = default;

void CharacterMaking_UI::dispose() {
  // The scene owns the preview, so the screen lets go of it without disposing it.
  m_preview = nullptr;
  kv_CoreLayerUI::dispose();
}

void CharacterMaking_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  isPatternBG = true;
  SetFullScreen(true);
  SetBackKey(
      BackKeyHelper::BackKeyBreakFunction([] { PopupHelper::askToExit(localText(kv_ConstTIDs::APPLICATION_EXIT)); }));
  for (const auto& [category, list] : LISTS) {
    bind(list, m_choices[category].list);
    m_choices[category].list->setItemRendererClass<kv_ItemRenderer>();
    on(list, kv_EventType_UIEvent::CHANGE_SELECTION,
       [this, category] { choose(category, m_choices[category].list->selectedIndex()); });
  }
  bind("entity_character", m_figure);
  bind("input_name", m_name);
  m_name->maxcharacterlength = kv_ConstantTable::INST().m_Chat_nLimitInputID;
  m_name->setRestrict("^ ");  // a guild could not invite whoever has a blank in the name: NameField takes none
  onClick("btn_ok", [this] { submit(); });
  // The load has found a character: the answer to its making was lost with the last connection.
  LoginLoad::notices().add<&CharacterMaking_UI::OnComplete>(LoginLoad::COMPLETE, this);
}

// --- Choices ---

void CharacterMaking_UI::show(UI_CharacterMakingEntity& preview) {
  m_preview = &preview;
  m_preview->setDIR(kv_eDIR::RIGHTDOWN);
  m_figure->SetTargetEntity(false, m_preview);
  offer(Category::Class);
}

void CharacterMaking_UI::offer(int category) {
  Choice& choice = m_choices[category];
  choice.rows = kv_CharacterMakingTable::INST().GetMakingDataList(category, m_gender, isOffered);
  // With the old choice forgotten, choose sees no previous row, so a voice list that is filled
  // anew stays silent until the player picks another voice.
  choice.chosen = nullptr;
  std::vector<kv_Ref<kv_FormItem>> items;
  for (const Row* row : choice.rows)
    items.push_back(kv_Make<kv_FormItem>(
        std::vector<kv_UIValue>{localText(row->m_Text_Info.m_nName_TID), true, int(row->m_Icon_Info.m_nIconIndex)}));
  choice.list->DataProvider().Set(items);
  choice.list->setSelectedIndex(0);
  // Takes the first row directly, without relying on the list to report the index set above. If
  // the list does report it, the later call meets the same row and plays no voice.
  choose(category, 0);
}

void CharacterMaking_UI::choose(int category, int place) {
  Choice& choice = m_choices[category];
  // An empty list or one without a selection can give a place out of range, and no preview exists
  // before show; the choice then stays as it is.
  if (!m_preview || place < 0 || std::size_t(place) >= choice.rows.size()) return;
  const Row* const previous = std::exchange(choice.chosen, choice.rows[std::size_t(place)]);
  m_preview->ChangeMaking(choice.chosen->m_cidKey);
  if (category == Category::Voice && previous && previous != choice.chosen)
    playVoice(choice.chosen->m_cidItemAppearance);
  if (category != Category::Class) return;
  Set_UILabelText("label_class", localText(choice.chosen->m_Text_Info.m_nName_TID));
  Set_UILabelText("label_desc", localText(choice.chosen->m_Text_Info.m_nDescription_TID));
  if (std::exchange(m_gender, choice.chosen->m_eGender) == m_gender) return;
  // These rows belong to one gender, so they are offered again and start at their first row.
  for (const int part : {Category::Hair, Category::Face, Category::Voice}) offer(part);
}

const CharacterMaking_UI::Row& CharacterMaking_UI::chosen(int category) {
  // The empty row lets make read its fields without a test for null. It is static because a
  // reference to it is returned.
  static const Row none;
  const Row* const row = m_choices[category].chosen;
  return row ? *row : none;
}

// --- The server ---

void CharacterMaking_UI::send(kv_MessageRef request) {
  // The lock begins only if the request has gone out, since otherwise no answer would come to end
  // it.
  if (kv_NetworkUtil::PhysicalSocket().Send(request)) m_lock->begin();
}

void CharacterMaking_UI::submit() {
  kv_CaretManager::EndEdit();
  send(CPacket_CHECK_CHARACTER_NAME_REQ{m_name->text()});
}

void CharacterMaking_UI::OnRecvCheckName(const CPacket_CHECK_CHARACTER_NAME_RES& answer) {
  // The lock ends whatever the answer says; on success make begins it again with the next request.
  m_lock->end();
  if (answer.m_sErrorCode == 0) make();
  else if (!answer.m_wstrNGWord.empty()) warnOfWord(answer.m_wstrNGWord);
  else PopupHelper::OpenErrorMsgPopup(answer.m_sErrorCode);
}

void CharacterMaking_UI::make() {
  send(CPacket_CHARACTER_MAKING_REQ{.m_sGender = m_gender,
                                    .m_nClass = chosen(Category::Class).m_cidBaseClass,
                                    .m_sHair = chosen(Category::Hair).m_cidItemAppearance,
                                    .m_sFace = chosen(Category::Face).m_cidItemAppearance,
                                    .m_nVoice = chosen(Category::Voice).m_cidItemAppearance,
                                    .m_wstrName = m_name->text()});
}

// Once the character is made, the screen takes no more input.
void CharacterMaking_UI::OnRecvMaking(int errorCode) {
  // A refusal lifts the lock so that the player can try again.
  if (PopupHelper::refused(errorCode)) return void(m_lock->end());
  playVoice(chosen(Category::Voice).m_cidItemAppearance);
  const auto askForFriend = [this](int, kv_CoreLayerUI* layer) {
    if (auto* const popup = dynamic_cast<FriendCodePopup_UI*>(layer))
      popup->setVisibleMode(FriendCodePopup_UI::CHARACTER_MAKING_COMPLETE, {this, [this] { OnComplete(); }});
  };
  // If the popup cannot be opened, it will not call OnComplete either, so that is done here.
  if (!kv_UIMgr::INST->ckey_active(UIFileCID::FriendCodePopup, askForFriend)) OnComplete();
}

void CharacterMaking_UI::OnComplete() {
  // The popup, its failure to open and the login load can each lead here; the first call wins.
  if (std::exchange(m_isComplete, true)) return;
  qd_LoadingBarHelper::StartLoading([] {
    // Another scene may be running by the time the loading callback comes, and that one must not
    // be left.
    if (Step_CharacterMaking::running()) kv_EngineINST->LeaveRunning();
  });
}
