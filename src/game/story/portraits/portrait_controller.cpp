/*
 * Builds the pages of a scene from table lines and plays one of them at a time. buildPage() puts
 * the portraits into m_pages and sends the text through PortraitCommander, whose tags come back
 * into the same page as effects. NextPage() moves m_page, clears what the old page left running
 * and starts the new page's fades, sounds and flash. Update() moves these on and makes the waiting
 * fade calls, which may switch the page or end the scene. InitializedCall() has to make the window
 * before Init() or any building, which write to it.
 */
#include "game/story/portraits/portrait_controller.h"

#include <ranges>

#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/story_tables.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/movies/step_play_movie.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_commander.h"
#include "game/story/portraits/portrait_entity.h"
#include "game/story/portraits/portrait_screen.h"
#include "resource/resource_helper.h"
#include "sound/bgm_player.h"
#include "sound/sound_manager.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"
#include "world/entities/fsm_entity.h"

using Effect = EPortraitEffectType;

PortraitController::PortraitController() { outlivesPages = true; }
PortraitController::~PortraitController() = default;

void PortraitController::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  destroyWindow();
  m_window = dynamic_cast<Portrait_UI*>(
      kv_UIMgr::INST
          ->DontDestoryCreateUI_Immediately(kv_ConstVars::PORTRAIT_RES, makeScreen<Portrait_UI>, UILayerGroup::NORMAL)
          .get());
}

void PortraitController::destroyWindow() { kv_DestroyOwned(m_window); }

void PortraitController::ActivedCall() { m_window->OnActive(); }

void PortraitController::DeActivatingCall() {
  leaveMovie();  // it may still be loading when its scene is skipped
  m_window->OnDeActive();
  releasePages();
}

void PortraitController::releasePages() {
  m_backdrop.release();
  // m_pages is already empty while the portraits are disposed of, so whatever that sets off finds
  // no page; the old map lives until the loop ends.
  for (const auto& [key, page] : std::exchange(m_pages, {}))
    for (const auto& portrait : page.portraits) portrait->dispose();
}

void PortraitController::Init() {
  releasePages();
  m_page = 0;
  m_window->Init();
  // No page is current now, so this switches filters, fades and auto mode off. It writes to the
  // window and therefore follows the window's own Init().
  resetPage();
}

void PortraitController::dispose() {
  if (IsGone()) return;
  releasePages();
  destroyWindow();
  kv_CoreLayerUI::dispose();
}

// --- Building ---

void PortraitController::StoryScenePortraitEntity_Push(std::span<const kv_StorySceneSequenceListType> sequence) {
  for (const auto& [key, background] : sequence) {
    if (key == 0) continue;
    const kv_NPCDialogInfoType* const line = kv_DataFactory::NpcDialogInfo().Get(key);
    if (!line) {
      m_window->SetMsg_Element_Push("NpcDialogInfo.csv key " + std::to_string(key) + " is NULL!!", true, key, "NULL");
    } else if (!pageOf(key).isBuilt) {
      if (qd_ResourceHelper::IsValidResource(background)) m_backdrop.setPageBackground(key, background);
      buildPage(*line, true);
    }
  }
}

void PortraitController::InteractionUI_PushElement(const kv_NPCDialogInfoType* line) {
  if (line && !pageOf(line->m_cidKey).isBuilt) buildPage(*line, false);
}

static const std::string& nameOf(const kv_NPCInfoType& npc) {
  return kv_TextL10N::INST().Get(std::uint32_t(npc.m_Text_Info.m_nName_TID));
}

void PortraitController::buildPage(const kv_NPCDialogInfoType& line, bool isStory) {
  Portraits portraits;
  for (int slot = 0; const kv_PortraitListType& entry : line.m_vecPortrait) {
    // So posType tells the slot even after a gap: with nobody in the first entry, the second gets
    // 2, which is one more than LEFT.
    ++slot;  // an empty one counts
    const kv_NPCInfoType* const npc = kv_DataFactory::NPC().Get(entry.m_cidPortrait_NPC);
    if (!npc || entry.m_cidPortrait_NPC == kv_CID_NIL) continue;
    const auto portrait =
        kv_MakeEntity<UI_PortraitEntity>(0, npc->m_cidKey, npc->m_eNPC_Type, 0,
                                         isStory ? nameOf(*npc) : std::string(NPCCID::names().name(npc->m_cidKey)));
    if (entry.m_Shadow_Filter) portrait->SetBright(-1);
    portrait->IsPosCorner = npc->m_NPC_Portrait_Img_Corner;
    portrait->focusOff = entry.m_cidPortrait_NPC != line.m_cidNPC;
    portrait->posType = slot;
    portrait->SetData(npc->m_NPC_Portrait, entry.m_ePortrait_Emotion);
    portraits.push_back(portrait);
  }
  // The portraits must be in the page before the text is parsed, since the tags set fades, slides
  // and shakes on them directly.
  Page& page = m_pages[line.m_cidKey];
  page.isBuilt = true;
  page.portraits = std::move(portraits);

  const kv_NPCInfoType* const speaker = kv_DataFactory::NPC().Get(line.m_cidNPC);
  PortraitCommander::ParsingText(*this, kv_TextL10N::INST().Get(std::uint32_t(line.m_nText_TID)), line.m_cidKey,
                                 speaker ? nameOf(*speaker) : std::string());
}

// Looks up without adding, so that asking for an unknown key does not create a page. The reference
// survives other pages being added, but not releasePages().
const PortraitController::Page& PortraitController::pageOf(int page) const {
  static const Page none;
  const auto found = m_pages.find(page);
  return found == m_pages.end() ? none : found->second;
}

// An effect stored with 0 looks the same as none here; has() tells them apart.
double PortraitController::valueOf(Effect effect) const {
  const auto found = current().effects.find(effect);
  return found == current().effects.end() ? 0 : found->second;
}

// --- A page begins ---

void PortraitController::NextPage(int page) {
  // has() and valueOf() read m_page, so it changes first. resetPage() replaces the fades and the
  // flash, so these can start only after it.
  m_previousPage = std::exchange(m_page, page);
  resetPage();
  startFades();
  startSounds();
  m_flash.start(current().flash);
}

void PortraitController::resetPage() {
  m_backdrop.startPage();
  m_backdrop.sepia = has(Effect::SEPIAON);
  m_backdrop.grayScale = has(Effect::GRAYSCALEON);
  m_backdrop.polaroid = has(Effect::POLAROIDON);
  m_flash = {};
  m_fade = {};
  m_fadeOutNext = m_fadeInNext = nullptr;
  m_isOutOfPortraits = m_isInOfPortraits = false;
  _fadeinEntityPlaying = Auto = false;
  m_window->auto_ = has(Effect::AUTO);
  // auto_ is set anew by every page, but uiOff carries over until a page has one of these two
  // effects; with both, UION wins.
  if (has(Effect::UIOFF)) m_window->uiOff = true;
  if (has(Effect::UION)) m_window->uiOff = false;
}

void PortraitController::startFades() {
  if (has(Effect::SHAKEBG)) m_backdrop.setShakeTime(valueOf(Effect::SHAKEBG)), m_backdrop.shakeOn();
  // A fade-out only gets its time here and waits for PlayFadeOut(), while the fade-ins below start
  // with the page.
  if (has(Effect::FADEOUTALL)) m_fade.setTime(valueOf(Effect::FADEOUTALL));
  if (has(Effect::FADEOUTBG)) m_backdrop.fade.setTime(valueOf(Effect::FADEOUTBG));
  if (has(Effect::FADEINALL)) {
    m_fade.setTime(valueOf(Effect::FADEINALL));
    m_fade.startIn();
    m_window->fadeInPlaying = true;
  }
  if (has(Effect::FADEINBG)) {
    m_backdrop.fade.setTime(valueOf(Effect::FADEINBG));
    m_backdrop.fade.startIn();
  }
  // Nothing says fadeIn() of a page where only they do, so they begin by themselves.
  for (const auto& portrait : current().portraits) portrait->fadeInPlay = portrait->FadeIn;
}

void PortraitController::startSounds() {
  const auto play = [this](Effect effect, bool isStandBy) {
    const int sound = kv_ToInt(valueOf(effect));
    if (PortraitMgr::INST && kv_DataFactory::SoundList().Get(std::uint32_t(sound)))
      PortraitMgr::INST->PlayInteraction_Sound(sound, isStandBy);
  };
  if (has(Effect::STANDBY_CID)) m_window->OnStandBy(), play(Effect::STANDBY_CID, true);
  if (PortraitMgr::INST && has(Effect::BGM_CID) && has(Effect::BGM_FADE_IN))
    PortraitMgr::INST->PlayInteraction_BGM(kv_ToInt(valueOf(Effect::BGM_CID)), valueOf(Effect::BGM_FADE_IN));
  if (has(Effect::SOUND_CID)) play(Effect::SOUND_CID, false);
  if (has(Effect::MAP)) m_window->SetMapName(kv_TextL10N::INST().Get(kv_ToUint(valueOf(Effect::MAP))));
}

// --- Fades and slides ---

void PortraitController::PlayFadeOut(kv_Call<> next) {
  m_fadeOutNext = std::move(next);
  for (const auto& portrait : current().portraits)
    if (portrait->fadeOut) portrait->fadeOutPlay = true;
  // With neither a full nor a background fade-out, m_fade is not started and endFadesOfPortraits()
  // watches the portraits instead. If none of them fades, the next update calls back.
  m_isOutOfPortraits = !has(Effect::FADEOUTALL) && !has(Effect::FADEOUTBG);
  if (!m_isOutOfPortraits) m_fade.startOut();
  if (has(Effect::FADEOUTBG)) m_backdrop.fade.startOut();
}

// A fade that began with the page goes on.
void PortraitController::PlayFadeIn(kv_Call<> next) {
  m_fadeInNext = std::move(next);
  for (const auto& portrait : current().portraits)
    if (portrait->FadeIn) portrait->fadeInPlay = true;
  m_isInOfPortraits = !has(Effect::FADEINALL) && !has(Effect::FADEINBG);
  if (!m_isInOfPortraits && !m_fade.isIn()) m_fade.startIn();
  if (has(Effect::FADEINBG) && !m_backdrop.fade.isIn()) m_backdrop.fade.startIn();
}

// Both bits may be set in one frame; the call for the fade-out then comes first. Each call is
// taken out of its member before it runs, so that it can ask for the next fade itself.
void PortraitController::endFades(int ended) {
  if (ended & PortraitFade::OUT) FadeOutNextEvtFncCall();
  if (ended & PortraitFade::IN) FadeInNextEvtFncCall();
}

void PortraitController::endFadesOfPortraits() {
  const Portraits& portraits = current().portraits;
  // Both flags are cleared and both results gathered before any call goes out: a call may start a
  // new fade, or release the page that the reference above points into.
  int ended = PortraitFade::NONE;
  if (m_isOutOfPortraits && std::ranges::none_of(portraits, [](const auto& p) { return p->fadeOutPlay; }))
    m_isOutOfPortraits = false, ended |= PortraitFade::OUT;
  if (m_isInOfPortraits && std::ranges::none_of(portraits, [](const auto& p) { return p->fadeInPlay; }))
    m_isInOfPortraits = false, ended |= PortraitFade::IN;
  endFades(ended);
}

void PortraitController::InitEntityFadeIn() {
  // Undoes the alpha of 0 that the fade-in tag has set; without FadeIn, a later PlayFadeIn()
  // passes these portraits over.
  for (const auto& portrait : current().portraits) portrait->FadeIn = false, portrait->SetAlpha(1);
}

void PortraitController::CurrentPortraitEntityFadeInOff() {
  for (const auto& portrait : current().portraits) portrait->FadeIn = false;
}

void PortraitController::PlaySlideOut() {
  for (const auto& portrait : current().portraits) portrait->startSlideOut();
}

bool PortraitController::isSlidingOut() const {
  return std::ranges::any_of(current().portraits, [](const auto& portrait) { return portrait->slideOutPlay(); });
}

// --- Music and movie ---

void PortraitController::ExecuteBgmOut() {
  if (bBgmOut() && PortraitMgr::INST) PortraitMgr::INST->StopInteraction_BGM(valueOf(Effect::BGM_FADE_OUT));
}

void PortraitController::ExcutePlayMovie() {
  if (PortraitMgr::INST) PortraitMgr::INST->StopInteraction_BGM(kv_PlayerBgm::DEFAULT_FADE_TIME);
  if (kv_SoundManager::INST) kv_SoundManager::INST->StopAll();
  const auto movie = kv_Make<Step_PlayMovie>(kv_ConstVars::PORTRAITCONTROLLER_PV_URL + current().movie);
  movie->SetMovieLayout(true);
  movie->EventDispatcher().addEventListener<&PortraitController::leaveMovie>(kv_EventType_MoviePlayer::STOP_MOVIE,
                                                                             this);
  // Set before Enter(), so that leaveMovie() finds the movie even if it stops while it is entered.
  // The weak reference does not keep it alive.
  m_movie = movie.get();
  kv_EngineINST->Enter(movie);
  qd_LoadingBarHelper::EndLoading();
}

void PortraitController::leaveMovie() {
  // m_movie is emptied before Leave(), so a STOP_MOVIE set off by leaving comes back here to
  // nothing left to do.
  if (const auto movie = std::exchange(m_movie, {}).lock()) kv_EngineINST->Leave(movie.get());
}

// --- The frame ---

// Whoever is called here may end the scene, and with it all pages.
void PortraitController::Update(double elapsed) {
  // Keeps this object alive to the end of the function, even if a call below drops the last other
  // reference.
  const kv_Ref held(this);
  if (IsGone()) return;
  endFades(m_fade.update(elapsed));
  m_backdrop.update(m_page, elapsed);
  m_flash.update(elapsed);
  // A fade call above may have destroyed the window, and the window's own Update() may lead to
  // that too; the local reference covers both.
  if (const auto window = m_window) window->Update(elapsed);
  for (const auto& portrait : onStage()) portrait->Update(elapsed);
  // After the portraits have moved, so that a fade which ends in this frame is also reported in
  // it.
  endFadesOfPortraits();
}

void PortraitController::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (IsGone()) return;
  m_backdrop.render(m_page, renderer);
  for (const auto& portrait : onStage()) portrait->Render(renderer);
  if (!PortraitMgr::INST || !PortraitMgr::INST->isLeaving()) m_window->Render(renderer, args);
  m_flash.render(renderer);
}

// The last page's stand below, while they slide out.
PortraitController::Portraits PortraitController::onStage() const {
  Portraits portraits;
  // Without the comparison, a page that follows itself would have its sliding portraits listed
  // twice.
  for (const auto& portrait : pageOf(m_previousPage).portraits)
    if (m_previousPage != m_page && portrait->slideOutPlay()) portraits.push_back(portrait);
  for (const auto& portrait : current().portraits) portraits.push_back(portrait);
  // Runs only for portraits on the list, so once dispose() has released the pages, the window that
  // went with them is not touched.
  for (const auto& portrait : portraits) portrait->setGround(m_window->ground());
  return portraits;
}

int PortraitController::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  // From the last child to the first, until one takes the press; over a copy, so that a handler
  // may change the children.
  for (const auto& child : std::views::reverse(List(Children())))
    if (!kv_ReturnCodeType::CONTINUE(child->OnMouseDown(point, mouse))) return kv_ReturnCodeType::S_OK_BREAK;
  return kv_ReturnCodeType::E_FAILED_CONTINUE;
}
