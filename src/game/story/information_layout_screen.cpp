/*
 * Shows the box of a guide step: a title, a content document chosen by the layout type, and a
 * cursor with its effects. SetLayout fills it from a row and ends in Validate, which derives the
 * size of the box from the content. The parts are bound in InitializedCall, so that has to run
 * before SetLayout or SetCursorState. ActivedCall picks its sound by the layout type, so the row
 * should be set before the screen is activated.
 */
#include "game/story/information_layout_screen.h"

#include <algorithm>
#include <cstdlib>

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "data/enums/character_types.h"
#include "data/tables/client/guide_tables.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "game/scenes/place.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "sound/effect_players.h"
#include "ui/animation/animator.h"
#include "ui/controls/skinable.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_label.h"

using Row = kv_InformationLayoutType;
using Vars = kv_ConstVars;

namespace {

// The first is the room to the right of the title's text; the second is taken off the height of
// the box and again off its background.
constexpr int AFTER_TITLE = 60, TITLE_OVERLAP = 27;

// What a type shows, unless the value that it asks for is "None".
struct Content {
  // Null when the type shows its content unconditionally, as the last entry does.
  std::string Row::*asksFor;
  // The order matters: the values are handed to the document's form in this sequence.
  std::vector<std::string Row::*> values;
  const std::string& document;
};

const Content* contentOf(int type) {
  // Entries stand in the order of InformationLayoutType, because the type minus 1 is the index:
  // Layout08 is 8 and takes contents[7]. Types outside the range get null.
  static const Content contents[] = {
      {&Row::m_LayoutValue03,
       {&Row::m_LayoutValue02, &Row::m_LayoutValue03, &Row::m_LayoutValue04},
       Vars::INFORMATIONLAYOUT_RES_LAYOUT01},
      {&Row::m_LayoutValue02, {&Row::m_LayoutValue02, &Row::m_LayoutValue03}, Vars::INFORMATIONLAYOUT_RES_LAYOUT02},
      {&Row::m_LayoutValue03, {&Row::m_LayoutValue02, &Row::m_LayoutValue03}, Vars::INFORMATIONLAYOUT_RES_LAYOUT03},
      {&Row::m_LayoutValue03,
       {&Row::m_LayoutValue02, &Row::m_LayoutValue03, &Row::m_LayoutValue04, &Row::m_LayoutValue05},
       Vars::INFORMATIONLAYOUT_RES_LAYOUT04},
      {&Row::m_LayoutValue02,
       {&Row::m_LayoutValue02, &Row::m_LayoutValue03, &Row::m_LayoutValue04},
       Vars::INFORMATIONLAYOUT_RES_LAYOUT05},
      {&Row::m_LayoutValue02, {&Row::m_LayoutValue02}, Vars::INFORMATIONLAYOUT_RES_LAYOUT06},
      {&Row::m_LayoutValue02, {&Row::m_LayoutValue02}, Vars::INFORMATIONLAYOUT_RES_LAYOUT07},
      {nullptr, {&Row::m_LayoutValue02, &Row::m_LayoutValue03}, Vars::INFORMATIONLAYOUT_RES_LAYOUT08},
  };
  static_assert(std::size(contents) == InformationLayoutType::Layout08);
  return type >= InformationLayoutType::Layout01 && type <= InformationLayoutType::Layout08 ? &contents[type - 1]
                                                                                            : nullptr;
}

}  // namespace

InformationLayout_UI::InformationLayout_UI() {
  outlivesPages = true;
  // Back counts as a touch anywhere, which the monitor of the running guide hears as a reason to
  // close a step.
  SetBackKey(BackKeyHelper::BackKeyBreakFunction(
      [] { kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::TOUCH_ANYWHERE); }));
}

void InformationLayout_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetInputEnable(false);
  GetAnimator().setIsRealTick(true);  // a guide may pause the game
  bind("group_bg", m_groupBg);
  bind("label_title", m_title);
  bind("group_title", m_groupTitle);
  bind("image_cursor", m_cursor);
  bind("group_cursor", m_groupCursor);
  bind("skinable_content", m_content);
  m_title->textGraphic().setTextEllipsis(false);  // it is as wide as its text
}

// Loads ahead what ActivedCall and SetCursorState play. A sound or effect added there belongs in
// these lists too.
void InformationLayout_UI::RegistCaching() {
  for (const int sound : {Vars::INFORMATIONLAYOUT_SND_ACTIVED_01, Vars::INFORMATIONLAYOUT_SND_ACTIVED_02,
                          Vars::INFORMATIONLAYOUT_SND_ACTIVED_03})
    if (kv_SoundManager::INST) kv_SoundManager::INST->CacheFromKey(sound);
  for (const int effect : {Vars::INFORMATIONLAYOUT_EFF_CURSOR_READY, Vars::INFORMATIONLAYOUT_EFF_CURSOR_PUSH})
    if (kv_EffectMgr::INST) kv_EffectMgr::INST->RegistFromKey(effect);
}

void InformationLayout_UI::ActivedCall() {
  const int inMission =
      IsTalkLayout() ? Vars::INFORMATIONLAYOUT_SND_ACTIVED_01 : Vars::INFORMATIONLAYOUT_SND_ACTIVED_02;
  // Outside a mission the third sound is played whatever the layout.
  kv_PlayerSe::Play(GamePlace::here() == GamePlace::MISSION ? inMission : Vars::INFORMATIONLAYOUT_SND_ACTIVED_03);
}

// --- The content ---

bool InformationLayout_UI::IsTalkLayout() const { return m_eLayoutType == InformationLayoutType::Layout08; }

void InformationLayout_UI::SetLayout(const kv_InformationLayoutType& row) {
  SetTitle(row.m_LayoutValue01);
  // Set before the lines below, since IsTalkLayout reads it.
  m_eLayoutType = row.m_eLayoutType;
  m_groupTitle->setVisible(!IsTalkLayout());
  m_groupBg->setVisible(!IsTalkLayout());
  const Content* const content = contentOf(m_eLayoutType);
  if (content && (!content->asksFor || row.*content->asksFor != "None")) {
    // Consecutive steps of one type keep the loaded document and change only its values.
    if (m_content->skinres() != content->document) m_content->setSkinres(content->document);
    std::vector<kv_UIValue> values;
    for (const auto value : content->values) values.emplace_back(row.*value);
    if (kv_CoreLayerUI* const layer = m_content->Content()) layer->DataFormContainer().setDataFormSource(values);
  }
  Validate();
}

void InformationLayout_UI::SetTitle(const std::string& textId) {
  // The table holds the id of the text as decimal digits; strtoul gives 0 when there are none.
  m_title->setText(kv_TextL10N::INST().Get(std::uint32_t(std::strtoul(textId.c_str(), nullptr, 10))));
  const double width = m_title->Field().textWidth();
  // The field needs its gutter on both sides, and rounding up keeps the last letter from being
  // cut.
  m_title->setWidth(kv_ToInt(std::ceil(width + 2 * platform::TextField::GUTTER)));
  // A title at x 10 with a text 200 wide makes the group 10 + 200 + 60 = 270 wide.
  m_groupTitle->setWidth(m_title->local_x() + kv_ToInt(width) + AFTER_TITLE);
}

void InformationLayout_UI::Validate() {
  kv_CoreLayerUI::Validate();
  if (!m_content) return;  // its document is being read
  const kv_Skinable& content = *m_content;
  const int title = IsTalkLayout() ? 0 : m_groupTitle->height();
  // The content starts below the title, or at its own padding in a talk layout, where the title is
  // hidden.
  const int above = content.padding_top() + (IsTalkLayout() ? 0 : m_groupTitle->local_y() + title);
  m_content->MoveTo(content.padding_left(), above);
  m_nWidth = content.width() + content.padding_left() + content.padding_right();
  // The title's height counts twice, less the overlap. With a title 50 high, content 100 high and
  // paddings of 10, the box is 100 + 20 + 100 - 27 = 193 high and its background 166.
  m_nHeight = content.height() + content.padding_top() + content.padding_bottom() +
              (IsTalkLayout() ? 0 : 2 * title - TITLE_OVERLAP);
  m_groupBg->setHeight(m_nHeight - TITLE_OVERLAP);
}

// --- The cursor ---

void InformationLayout_UI::SetCursorState(int state, kv_Call<> postPushEvt) {
  m_cursor->setVisible(state != E_CURSOR_HIDE);
  // The old loop is stopped before another can start, so a repeated READY never leaves two
  // running. The exchange clears the handle, so it is not stopped twice.
  if (state != E_CURSOR_HIDE) kv_EffectMgr::INST->Stop(std::exchange(m_readyEffect, 0));
  if (state == E_CURSOR_READY) {
    // The effect repeats, so its handle is kept for the next state to stop it.
    m_readyEffect = kv_EffectMgr::INST->PlayFromKey(m_groupCursor.get(), Vars::INFORMATIONLAYOUT_EFF_CURSOR_READY,
                                                    DepthType::back, {.repeat = true, .timeScale = 0.1});
  } else if (state == E_CURSOR_PUSH) {
    // The caller's function runs first and the cursor image is hidden after it, so the function
    // cannot leave the image visible.
    const auto pushed = [this, postPushEvt = std::move(postPushEvt)] {
      postPushEvt();
      m_cursor->setVisible(false);
    };
    // The function is not called at once: it waits until the push effect leaves, and then goes
    // through DispatchEvent.
    kv_EffectMgr::INST->PlayFromKey(m_groupCursor.get(), Vars::INFORMATIONLAYOUT_EFF_CURSOR_PUSH, DepthType::back,
                                    {.leaving = {this, [this, pushed] {
                                                   qd_EventHelper::DispatchEvent(0, {this, pushed});
                                                 }}});
  }
}
