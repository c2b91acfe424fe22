/*
 * Leads a new player through a chain of steps: opening scene, making of the character, two
 * missions, a movie and the finish. StartUpPrologue or CheckPrologueNextStep reserves a step,
 * InUpdate makes it the running one and plays it, and EndCurrentPrologue turns it into the last
 * step, from which the next one follows. Completed quests can move the last step forward, so a
 * later login goes on where the player stopped. For the missions, fellows are lent in the local
 * model and taken back afterwards.
 */
#include "game/battle/prologue/step_prologue.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/quest_tables.h"
#include "data/tables/world/story_tables.h"
#include "engine/core_engine.h"
#include "engine/vars.h"
#include "files/local_storage.h"
#include "game/actors/bubbles/speech_bubble_mgr.h"
#include "game/battle/prologue/step_character_making.h"
#include "game/battle/step_mission_play.h"
#include "game/login/ane_helper.h"
#include "game/login/login_load.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/story/movies/step_play_movie.h"
#include "game/story/portrait_manager.h"
#include "player/fellows/fellow_model.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "rules/missions/mission_helper.h"
#include "sound/bgm_player.h"
#include "sound/sound_manager.h"

namespace {

constexpr const char* OPENING_SCENE = "StoryScene_T00_M00S";
constexpr std::uint32_t FIRST_LENT = 100000;  // uid of the first of them
constexpr std::array LENT_FELLOWS = {"StoryNPC_Veteran", "StoryNPC_Guard", "StoryNPC_Scout"};

// The reference itself lives on the heap and is never deleted, so no destructor runs for it when
// the program ends.
kv_Ref<Step_Prologue>& owner = *new kv_Ref<Step_Prologue>;  // also before it is entered

int questNamed(const std::string& name) { return QuestCID::names().value(name); }
bool isQuest(int quest, int status) { return kv_UserDB::QuestManager().VerifyingQuestStatus(quest, status); }

// Writes over the stored settings: the three channels are switched on with volume 1.0.
// SetListVolume comes last, so that it finds the new values.
void turnSoundOn() {
  using Slot = kv_StorageType;
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  for (const auto& [state, volume] : {std::pair{Slot::E_STORAGE_TYPE_SOUND_STATE_BGM, Slot::E_STORAGE_TYPE_SOUND_BGM},
                                      {Slot::E_STORAGE_TYPE_SOUND_STATE_SE, Slot::E_STORAGE_TYPE_SOUND_SE},
                                      {Slot::E_STORAGE_TYPE_SOUND_STATE_VOICE, Slot::E_STORAGE_TYPE_SOUND_VOICE}}) {
    storage.Set(state, 0, true);
    storage.Set(volume, 0, 1.0);
  }
  if (kv_SoundManager::INST) kv_SoundManager::INST->SetListVolume();
}

// Without its mission the player would wait for ever.
void startMission(int missionCid) {
  const auto* const mission = kv_DataFactory::MissionEx().Get(missionCid);
  // The check stands before the loading screen and the request, so a missing mission, or one that
  // is not for a single player, starts neither.
  if (!mission || kv_MissionHelper::GetMissionPlayType(*mission) != MissionPlayType::Single) return endForLostContent();
  qd_LoadingBarHelper::StartLoading(nullptr, nullptr, missionCid);
  kv_MissionHelper::Send_CheckRequireMissionReq(std::uint32_t(missionCid), MissionPlayType::Single);
}

// Finds the mission through the quest, whose first purpose names it. False means that nothing has
// begun, and playMission then ends the prologue. Otherwise the mission starts from the begin
// callback that goes along with the entrance event.
bool startShadowQuest(int quest) {
  const auto* const row = kv_DataFactory::Quest().Get(quest);
  if (!row || row->m_eType != QuestType::Shadow || row->m_vecPurpose.empty()) return false;
  const int mission = MissionCID::names().value(row->m_vecPurpose[0].m_Purpose_Target);
  if (!kv_DataFactory::MissionEx().Get(mission)) return false;
  const auto begin = [mission](bool) { startMission(mission); };
  const auto endLoading = [](bool hasStory) {
    if (hasStory) qd_LoadingBarHelper::EndLoading();
  };
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::ENTRANCE_MISSION, mission, begin, endLoading);
  return true;
}

}  // namespace

const char* Step_Prologue::toString(int step) {
  constexpr std::array NAMES = {"STEP_FIRST",    "STEP_MAKING_CHAR", "STEP_START_Q1",
                                "STEP_START_Q2", "STEP_PLAY_PV",     "STEP_FINISH"};
  // The names stand in the order of the steps, with STEP_FIRST at place 0, so a new step needs its
  // name at the matching place.
  return step >= STEP_FIRST && step <= STEP_FINISH ? NAMES[std::size_t(step - STEP_FIRST)] : "Invalid STEP";
}

// --- Beginning and end ---

void Step_Prologue::StartUpPrologue(int startStep) {
  if (!INST) owner = kv_Make<Step_Prologue>();
  // A given step is taken as it is, without a look at the quests. INST is set by the constructor,
  // so it can be used right after the object is made.
  if (startStep != STEP_NONE) INST->m_iReservedStep = startStep;
  else INST->CheckPrologueNextStep();
  kv_SpeechBubbleMgr::INST().CreateSpeechBubbleUITypePool();
}

Step_Prologue::Step_Prologue()
    : m_cidQ1(questNamed(kv_ConstVars::PROLOGUE_QUEST_01)), m_cidQ2(questNamed(kv_ConstVars::PROLOGUE_QUEST_02)) {
  if (INST) return;
  INST = this;
  turnSoundOn();
}

void Step_Prologue::dispose() {
  // Clearing owner can drop the last reference, and the base class still needs the object for its
  // own dispose.
  const kv_Ref held(this);
  if (INST == this) INST = nullptr, owner = nullptr;
  kv_CoreScene::dispose();
}

void Step_Prologue::reset() {
  if (INST) INST->dispose();
  _iLastStep = STEP_NONE;
  isBeginprologue = false;
}

// The first quest may be complete already; the prologue is over when the second one is.
bool Step_Prologue::IsValidQuestForPrologue() {
  const int first = questNamed(kv_ConstVars::PROLOGUE_QUEST_01), second = questNamed(kv_ConstVars::PROLOGUE_QUEST_02);
  return first > 0 && second > 0 && !isQuest(second, QuestStatusType::Complete);
}

bool Step_Prologue::OnEntering() {
  // The quest listener lets a step be reserved as soon as its quest becomes ongoing. OnLeaving
  // takes both listeners off again.
  kv_UserDB::AddEventListener<&Step_Prologue::CheckPrologueNextStep>(kv_EventType_Quest::UPDATE_QUEST_STATUS, this);
  kv_UserDB::AddEventListener<&Step_Prologue::onHometown>(kv_EventType_Hometown::BEGIN_HOMETOWN, this);
  return kv_CoreScene::OnEntering();
}

void Step_Prologue::OnLeaving() {
  kv_UserDB::RemoveEventListener<&Step_Prologue::CheckPrologueNextStep>(kv_EventType_Quest::UPDATE_QUEST_STATUS, this);
  kv_UserDB::RemoveEventListener<&Step_Prologue::onHometown>(kv_EventType_Hometown::BEGIN_HOMETOWN, this);
  kv_CoreScene::OnLeaving();
  // finish relies on this line to dispose the prologue, while onHometown and onMakingLeft do so
  // themselves after Leave.
  if (m_iRunningStep == STEP_FINISH) dispose();
}

// An error has led the player out of a mission. The next login goes on with it.
void Step_Prologue::onHometown() {
  const kv_Ref held(this);
  takeFellowsBack();
  kv_EngineINST->Leave(this);
  dispose();
}

// --- From step to step ---

void Step_Prologue::EndCurrentPrologue() {
  kv_PlayerBgm::INST().FadeOut();
  _iLastStep = std::exchange(m_iRunningStep, STEP_NONE);
}

void Step_Prologue::CheckPrologueNextStep() {
  // A step that waits or runs blocks the choice, so quest updates in the middle of it change
  // nothing.
  if (m_iReservedStep != STEP_NONE || m_iRunningStep != STEP_NONE) return;
  const auto isDone = [](int quest) { return isQuest(quest, QuestStatusType::Complete); };
  const auto reserveIfOngoing = [&](int quest, int step) {
    if (isQuest(quest, QuestStatusType::Ongoing)) m_iReservedStep = step;
  };
  // Completed quests raise the last step but never lower it. With the first quest done and the
  // second ongoing, a last step below STEP_START_Q1 is raised to it, and STEP_START_Q2 is
  // reserved. If the needed quest is not ongoing, nothing is reserved until a later call.
  if (isDone(m_cidQ1)) _iLastStep = std::max<int>(STEP_START_Q1, _iLastStep);
  if (isDone(m_cidQ2)) _iLastStep = std::max<int>(STEP_START_Q2, _iLastStep);
  if (_iLastStep == STEP_MAKING_CHAR) reserveIfOngoing(m_cidQ1, STEP_START_Q1);
  else if (_iLastStep == STEP_START_Q1) reserveIfOngoing(m_cidQ2, STEP_START_Q2);
  else m_iReservedStep = std::min<int>(STEP_FINISH, _iLastStep + 1);
}

void Step_Prologue::RepeatLostMission() {
  // Acts when a mission step runs without a mission scene: the step goes back to reserved, and the
  // next update plays it again.
  if (Step_MissionPlay::running() || (m_iRunningStep != STEP_START_Q1 && m_iRunningStep != STEP_START_Q2)) return;
  m_iReservedStep = std::exchange(m_iRunningStep, STEP_NONE);
}

// A step may end, and reserve the next one, while it begins.
void Step_Prologue::InUpdate(double) {
  if (m_iReservedStep == STEP_NONE || m_iReservedStep == _iLastStep) return;
  const kv_Ref held(this);
  // The reservation is cleared before play, so that one made during play is kept. The reference
  // above is needed because a step can dispose the prologue.
  m_iRunningStep = std::exchange(m_iReservedStep, STEP_NONE);
  play(m_iRunningStep);
}

void Step_Prologue::play(int step) {
  switch (step) {
    case STEP_FIRST:
      return playScene();
    case STEP_MAKING_CHAR:
      return makeCharacter();
    case STEP_START_Q1:
      return playMission(m_cidQ1);
    case STEP_START_Q2:
      return playMission(m_cidQ2);
    case STEP_PLAY_PV:
      ANEHelper::SendLtvTutorial();
      if (kv_Vars::BUILD_Dec_01) return leaveOutMovie();
      return qd_LoadingBarHelper::StartLoading({this, [this] { playMovie(); }});
    case STEP_FINISH:
      return finish();
    default:
      return;
  }
}

// --- The steps ---

void Step_Prologue::playScene() {
  const auto* const scene = kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value(OPENING_SCENE));
  PortraitMgr::INST->PlayStoryScene(scene, {this, [this](bool) { goOn(); }});
  qd_LoadingBarHelper::EndLoading();
}

void Step_Prologue::makeCharacter() {
  const auto making = kv_Make<Step_CharacterMaking>();
  making->add<&Step_Prologue::onMakingLeft>(kv_CoreScene::EVENT_Leave, this);
  kv_EngineINST->LeaveRunning();
  kv_EngineINST->EnterRunning(making);
  isBeginprologue = true;
}

void Step_Prologue::onMakingLeft() {
  const kv_Ref held(this);
  LoginLoad::begin();
  kv_EngineINST->Leave(this);
  dispose();
}

void Step_Prologue::playMission(int quest) {
  // Fellows lent for an earlier mission go back first; otherwise lendFellows would save the lent
  // formation as the player's own.
  takeFellowsBack();
  lendFellows();
  isBeginprologue = true;
  if (!startShadowQuest(quest)) endForLostContent();
}

void Step_Prologue::playMovie() {
  takeFellowsBack();
  const auto movie = kv_Make<Step_PlayMovie>(kv_ConstVars::PROLOGUE_PV_URL);
  movie->SetMovieLayout(true);
  movie->EventDispatcher().addEventListener<&Step_Prologue::leaveMovie>(kv_EventType_MoviePlayer::STOP_MOVIE, this);
  kv_EngineINST->Enter(movie);
  qd_LoadingBarHelper::EndLoading();
  isBeginprologue = false;
}

void Step_Prologue::leaveOutMovie() {
  takeFellowsBack();
  isBeginprologue = false;
  goOn();
}

void Step_Prologue::leaveMovie() {
  // The reference keeps the movie alive after the engine has let go of it, so that it can still be
  // disposed. goOn follows even if no movie is found.
  if (const kv_Ref movie = kv_EngineINST->FindFromClass<Step_PlayMovie>()) {
    movie->EventDispatcher().removeEventListener<&Step_Prologue::leaveMovie>(kv_EventType_MoviePlayer::STOP_MOVIE,
                                                                             this);
    kv_EngineINST->Leave(movie.get());
    movie->dispose();
  }
  goOn();
}

void Step_Prologue::finish() {
  // Empties the local model, lent fellows included, and asks the server for the fellows again.
  kv_UserDB::FellowModel().ClearAll();
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_FELLOW_INFO_REQ{});
  kv_EngineINST->Leave(this);
  kv_MissionHelper::Send_GotoHometown();
}

// --- Companions for the missions: one, then three. The server knows nothing of them. ---

void Step_Prologue::lendFellows() {
  kv_FellowModel& model = kv_UserDB::FellowModel();
  // The first mission gets one fellow, uid 100000 at place 0; the second gets three, uids 100000
  // to 100002 at places 0 to 2. InUpdate has set m_iRunningStep before this is read.
  const std::size_t count = m_iRunningStep == STEP_START_Q1 ? 1 : LENT_FELLOWS.size();
  kv_FellowModel::Formation lent;
  for (std::size_t k = 0; k < count; ++k) {
    const std::uint32_t uid = FIRST_LENT + std::uint32_t(k);
    model.FellowInfos()[uid] = {.m_FellowUID = uid,
                                .m_FellowCID = FellowCID::names().value(LENT_FELLOWS[k]),
                                .m_ClassCID = ClassCID::names().value(LENT_FELLOWS[k]),
                                .m_sLevel = 1,
                                .m_sClassLevel = 1};
    lent.push_back({uid, kv_FellowModel::CURRENT_FORMATION, int(k)});
  }
  _backupFormation = std::exchange(model.FormationInfos()[kv_FellowModel::CURRENT_FORMATION], std::move(lent));
}

void Step_Prologue::takeFellowsBack() {
  kv_FellowModel& model = kv_UserDB::FellowModel();
  // Goes through all three uids even if one fellow was lent. Without a saved formation the present
  // one stays untouched, so the call also fits when nothing was lent.
  for (std::uint32_t k = 0; k < LENT_FELLOWS.size(); ++k) model.FellowInfos().erase(FIRST_LENT + k);
  if (_backupFormation) model.FormationInfos()[kv_FellowModel::CURRENT_FORMATION] = *_backupFormation;
}
