/*
 * Plays a queue of messages as a state machine that Update drives. NEXT takes a message from the
 * queue and starts its page if that is a new one; TALK reveals the text until a tap or the auto
 * rest leaves it. After a page's last message come its movie, if it has one, then its slide and
 * fade out, and then NEXT again. An empty queue ends the scene, and OVER waits for the story layer
 * to react.
 */
#include "game/story/portraits/portrait_screen.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "data/constants/const_vars.h"
#include "engine/core_engine.h"
#include "game/story/movies/step_play_movie.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_controller.h"
#include "platform/text/utf8.h"
#include "sound/effect_players.h"
#include "ui/text/text_label.h"
#include "ui/text/text_markup.h"

namespace {

constexpr double AUTO_REST = 1;  // seconds

// Turns a byte offset in UTF-8 text into a number of characters.
std::size_t charactersBefore(std::string_view text, std::size_t place) {
  std::size_t count = 0;
  for (std::size_t at = 0; at < place; at = platform::utf8::next(text, at)) ++count;
  return count;
}

}  // namespace

Portrait_UI::Portrait_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { Skip(); }}));
}

void Portrait_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("group_window", m_panel);
  bind("label_text", m_label);
  bind("group_name", m_nameGroup);
  bind("label_name", m_name);
  bind("group_map", m_mapGroup);
  bind("label_map", m_map);
  bind("image_next", m_nextMark);
  m_label->textGraphic().setTextEllipsis(false);  // what does not fit follows
  onClick("group_tap", [this] { onTap(); });
  onClick("btn_skip", [this] { Skip(); });
  // Needs the controls bound above, since it clears and hides some of them.
  Init();
}

int Portrait_UI::ground() const { return m_panel->local_y() + 16; }
PortraitController& Portrait_UI::scene() const { return PortraitMgr::INST->GetPortrait(); }

void Portrait_UI::Init() {
  m_messages.clear();
  m_phase = Phase::NEXT;
  m_page = 0;
  m_text = {};
  m_speed = 0;
  m_isStandBy = auto_ = uiOff = fadeInPlaying = false;
  m_label->setText("");
  m_panel->SetVisible_NoAnim(false);
  SetMapName("");
}

void Portrait_UI::SetMapName(const std::string& name) {
  m_map->setText(name);
  m_mapGroup->SetVisible_NoAnim(!name.empty());
}

void Portrait_UI::SetTextAnimationSpeed(double secondsACharacter) {
  m_speed = secondsACharacter;
  // The text on show changes its speed at once; later messages take m_speed when they are shown.
  // Init sets it back to 0, so a scene's speed has to be set after that.
  m_text.setSpeed(m_speed);
}

void Portrait_UI::SetMsg_Element_Push(const std::string& text, bool atOnce, int page, const std::string& speaker,
                                      const std::vector<PortraitTextSpeed>& speeds) {
  m_messages.push_back({text, atOnce, page, speaker, speeds});
}

// --- A message ---

void Portrait_UI::next() {
  m_phase = Phase::NEXT;
  if (m_messages.empty()) {
    // While a portrait still slides out, the phase stays NEXT, and the following update asks
    // again.
    if (!scene().isSlidingOut()) end();
    return;
  }
  Message message = std::move(m_messages.front());
  m_messages.pop_front();
  // The page comes first, because showMessage asks the scene whether this page hides the name.
  if (message.page != m_page) startPage(message.page);
  showMessage(std::move(message));
}

void Portrait_UI::startPage(int page) {
  m_page = page;
  // Cleared before NextPage, so that a hold which the new page sets through OnStandBy is kept.
  m_isStandBy = fadeInPlaying = false;
  PortraitMgr::INST->NextPage(page);
  if (!scene().fadeIn()) return;
  fadeInPlaying = true;
  scene().PlayFadeIn({this, [this] { fadeInPlaying = false; }});
}

void Portrait_UI::showMessage(Message message) {
  breakLines(message);
  m_name->setText(message.speaker);
  m_nameGroup->SetVisible_NoAnim(!message.speaker.empty() && !scene().nameSignUIOff());
  m_text = {std::move(message.text), std::move(message.speeds)};
  m_text.setSpeed(m_speed);
  if (message.atOnce) m_text.complete();
  m_phase = Phase::TALK;
  m_rested = 0;
  showProgress();
}

// A blank there would count as part of the line.
void Portrait_UI::breakLine(Message& message, std::size_t place) {
  char& last = message.text[place - 1];
  if (last == '\n') return;
  if (last == ' ') {
    // One byte replaces another, so the places of the speed changes stay right.
    last = '\n';
    return;
  }
  message.text.insert(place, 1, '\n');
  for (PortraitTextSpeed& change : message.speeds)
    if (change.at >= place) ++change.at;
}

Portrait_UI::Message Portrait_UI::cutOff(Message& message, std::size_t place) {
  Message rest = message;
  // Marks still open at the cut are repeated, so that the rest looks as it would have in one
  // piece.
  rest.text = kv_TextMarkup::openMarks(message.text.substr(0, place));
  const std::size_t moved = place - rest.text.size();
  rest.text += message.text.substr(place);
  message.text.resize(message.text[place - 1] == ' ' ? place - 1 : place);
  const auto isBefore = [=](const PortraitTextSpeed& change) { return change.at < place; };
  std::erase_if(message.speeds, std::not_fn(isBefore));
  std::erase_if(rest.speeds, isBefore);
  const auto speed = std::ranges::find(message.speeds | std::views::reverse, false, &PortraitTextSpeed::stops);
  // Every message starts at the scene's speed, so the last speed set before the cut has to be set
  // again for the rest.
  if (speed != message.speeds.rend()) rest.speeds.insert(rest.speeds.begin(), {place, false, speed->seconds});
  // With a cut at 40 and 7 bytes of repeated marks, moved is 33, and a change at 45 lands at 12,
  // which is 5 bytes after the marks.
  for (PortraitTextSpeed& change : rest.speeds) change.at -= moved;
  return rest;
}

// Where the whole text breaks, so that no word changes its line while it appears. What needs more lines than there are
// becomes the next message.
void Portrait_UI::breakLines(Message& message) {
  m_label->setText(message.text);
  const platform::TextField& field = m_label->Field();
  const std::vector<std::size_t> ends = kv_TextMarkup::characterEnds(message.text);
  // Goes from the last line to the first, so that a break put in does not shift the places of the
  // lines still to come. Lines past the maximum are passed over: they lie in the rest that is cut
  // off, which is broken when its own turn comes.
  for (int line = field.numLines() - 1; line > 0; --line) {
    const std::size_t place = ends[charactersBefore(field.text(), field.line(line).offset) - 1];
    if (line == kv_ConstVars::PORTRAIT_LINE_MAX) m_messages.push_front(cutOff(message, place));
    else if (line < kv_ConstVars::PORTRAIT_LINE_MAX) breakLine(message, place);
  }
}

// After a loading screen, what appeared before the first tap can count would seem to ignore it.
void Portrait_UI::talk(double elapsed) {
  if (fadeInPlaying || kv_EngineINST->IsLock_Input()) return;
  if (m_text.update(elapsed)) showProgress();
  // The rest before going on is counted only once the text is complete and no sound holds the
  // page.
  if (!m_text.isComplete() || m_isStandBy || !auto_) return;
  m_rested += elapsed;
  if (m_rested >= AUTO_REST) leaveMessage();
}

void Portrait_UI::showProgress() {
  m_label->setText(m_text.shown());
  m_nextMark->SetVisible_NoAnim(m_text.isComplete() && !auto_);
}

void Portrait_UI::onTap() {
  if (m_phase != Phase::TALK) return;
  // The first tap ends the fade in and brings the text up to its next stop; a tap on a complete
  // text leaves the message.
  if (fadeInPlaying || !m_text.isComplete()) {
    if (std::exchange(fadeInPlaying, false)) scene().InitEntityFadeIn();
    m_text.complete();
    return showProgress();
  }
  if (std::exchange(m_isStandBy, false)) PortraitMgr::INST->StopStandBySound();
  kv_PlayerSe::Play(kv_ConstVars::PORTRAIT_SND_NEXPAGE);
  leaveMessage();
}

// --- A page's end ---

void Portrait_UI::leaveMessage() {
  // The rest of a long message has the same page number, so it follows without movie or fades.
  if (!m_messages.empty() && m_messages.front().page == m_page) return next();
  if (!scene().plaMov()) return leavePage();
  m_phase = Phase::MOVIE;
  scene().ExcutePlayMovie();
}

void Portrait_UI::leavePage() {
  scene().ExecuteBgmOut();
  // Nothing waits here for the slide; only the end of the scene does, in next().
  if (scene().slideOut()) scene().PlaySlideOut();
  if (!scene().fadeOut()) return next();
  // Set before the fade starts, since its callback goes on only in this phase.
  m_phase = Phase::FADE_OUT;
  scene().PlayFadeOut({this, [this] {
                         if (m_phase == Phase::FADE_OUT) next();  // else it has been skipped
                       }});
}

// A talk ends with the server's answer. Whoever has waited long for that may go without.
void Portrait_UI::Skip() {
  constexpr double PATIENCE = 5;
  if (m_phase == Phase::OVER) {
    if (m_rested >= PATIENCE) PortraitMgr::INST->TryToLeave();
    return;
  }
  // Emptied first, so that no message is left to be shown after the end.
  m_messages.clear();
  PortraitMgr::INST->StopAllSeSound();
  end();
}

// It may end this scene, and begin another, before it returns.
void Portrait_UI::end() {
  PortraitMgr& story = *PortraitMgr::INST;
  if (story.portraitType() == EPortraitRenderType::NONE) return;
  // Phase and clock are set before the story layer is told: a scene that begins within that call
  // may set them anew, and they must not be overwritten afterwards.
  m_phase = Phase::OVER;
  m_rested = 0;
  if (story.portraitType() == EPortraitRenderType::STORY_SCENE) story.OnCompleteStoryScene();
  else story.OnCompleteTalk();
}

// --- The frame ---

void Portrait_UI::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (m_phase == Phase::NEXT) next();
  else if (m_phase == Phase::TALK) talk(elapsed);
  else if (m_phase == Phase::OVER) m_rested += elapsed;
  else if (m_phase == Phase::MOVIE && !kv_EngineINST->FindFromClass<Step_PlayMovie>()) leavePage();
  // Done last, so that it shows what this update has changed. Page 0 means that no page has begun.
  m_panel->SetVisible_NoAnim(m_page != 0 && !uiOff);
}
