/*
 * Turns calls for music into commands on the shared queue and keeps what these report back.
 * Requests go through Play, which remembers the last two; when a command runs, it calls
 * ChangeState, which updates m_piece and m_crossing. The getters therefore show what has run, not
 * what still waits. The end of a sound comes in as an event of the sound manager, and on mobile
 * the app's activation switches the mute.
 */
#include "sound/bgm_player.h"

#include "base/capabilities_helper.h"
#include "data/data_factory.h"
#include "engine/vars.h"
#include "platform/loop.h"
#include "sound/bgm_scene.h"
#include "sound/ducking.h"
#include "sound/sound_manager.h"

namespace {

using Type = kv_eSndBgmPlayType;

template <class Player>
Player& instance() {
  // Each player type has its own reference, which is never deleted. A disposed player is replaced
  // at the next call, so callers should ask again rather than keep the result.
  static kv_Ref<Player>& player = *new kv_Ref<Player>;
  if (!player || player->IsGone()) player = kv_Make<Player>();
  return *player;
}

void push(kv_Ref<kv_ICommand> command) {
  kv_SndCmdQueueMgr::INST().PushCmd(kv_ESndCmdQueueChannel::CMD_CHANNEL_BGM, std::move(command));
}

}  // namespace

kv_PlayerBgm& kv_PlayerBgm::INST() { return instance<kv_PlayerBgm>(); }
kv_PlayerUIBgm& kv_PlayerUIBgm::INST() { return instance<kv_PlayerUIBgm>(); }

// The UI player is built through this too, so on mobile both register and both refuse requests
// while the app is inactive.
kv_PlayerBgm::kv_PlayerBgm() {
  if (!qd_CapabilitiesHelper::IsMobile()) return;
  platform::application().add<&kv_PlayerBgm::onActivate>(platform::ACTIVATE, this);
  platform::application().add<&kv_PlayerBgm::onDeactivate>(platform::DEACTIVATE, this);
}

void kv_PlayerBgm::dispose() {
  m_LastPlayInfo = m_BeforePlayInfo = nullptr;
  kv_IBase::dispose();
}

// --- Requests ---

kv_Ref<kv_BgmPlayInfo> kv_PlayerBgm::CreatePlayInfo(int type, double duration, int cid, double pos, double vol) const {
  // Sound and position are those of this moment, not of the time when the request runs.
  if (type == Type::TYPE_CONTINUE) return kv_Make<kv_BgmPlayInfo>(type, m_piece.cid, duration, m_StoppedPos, vol);
  if (type == Type::TYPE_NEW || type == Type::TYPE_CROSS) return kv_Make<kv_BgmPlayInfo>(type, cid, duration, pos, vol);
  return nullptr;
}

void kv_PlayerBgm::Play(const kv_Ref<kv_BgmPlayInfo>& playInfo, bool interrupt, const kv_Ref<kv_ISoundFX>& fx) {
  if (m_bMute || !playInfo) return;
  const auto request = playInfo;  // which may be one of the two that are remembered
  // The first request fills both places. After A and then B, PlayBefore plays A and the two change
  // places, so calling it again plays B.
  m_BeforePlayInfo = m_LastPlayInfo ? m_LastPlayInfo : request;
  m_LastPlayInfo = request;
  push(kv_Make<kv_CmdBgmPlay>(this, request, interrupt, fx));
}

void kv_PlayerBgm::PlayOn(int soundCid) {
  // Compares with the sound last reported: while a change to another one still waits in the queue,
  // the old sound counts as playing.
  Play(CreatePlayInfo(GetPlayingCid() == soundCid ? Type::TYPE_CONTINUE : Type::TYPE_NEW, DURATION_ENDLESS, soundCid),
       false);
}

bool kv_PlayerBgm::PlayBefore() {
  Play(m_BeforePlayInfo, false);
  return bool(m_BeforePlayInfo);
}

bool kv_PlayerBgm::PlayLast() {
  if (m_LastPlayInfo) Play(CreatePlayInfo(Type::TYPE_NEW, DURATION_ENDLESS, m_LastPlayInfo->cid()), false);
  return bool(m_LastPlayInfo);
}

// The zeros are ignored for a continuation; the volume is the one recorded at the last pause or
// continuation.
void kv_PlayerBgm::Resume() { Play(CreatePlayInfo(Type::TYPE_CONTINUE, DURATION_ENDLESS, 0, 0, m_StoppedVol), false); }

void kv_PlayerBgm::FadeOut(double fadeTime, kv_Call<> onComplete) {
  // The command lasts exactly as long as the fade, so a request that cannot run beside it waits
  // until the fade is over.
  Play(CreatePlayInfo(Type::TYPE_CONTINUE, fadeTime), false,
       kv_Make<kv_SfxFade>(0, fadeTime, [onComplete](int) { onComplete(); }));
}

void kv_PlayerBgm::PlayWithCrossFadeChange(int soundCid, int fadeTime) { changeTo(soundCid, fadeTime, true); }

void kv_PlayerBgm::PlayWithFadeOutChange(int soundCid, int fadeTime) { changeTo(soundCid, fadeTime, false); }

void kv_PlayerBgm::changeTo(int soundCid, int fadeTime, bool fadesIn) {
  const auto* row = kv_DataFactory::SoundList().Get(std::uint32_t(soundCid));
  // An unknown sound changes nothing, and the present piece does not even fade.
  if (!row) return;
  FadeOut(fadeTime);
  // A cross may run beside the fade, so both begin in one update. When the fade's time is up, the
  // cross is left alone, and its OnAlone stops the old piece.
  Play(CreatePlayInfo(Type::TYPE_CROSS, DURATION_ENDLESS, soundCid), false,
       fadesIn ? kv_Make<kv_SfxFade>(row->volume, fadeTime) : nullptr);
}

// Pause and Stop do not go through Play, so they are queued even while muted and do not change
// what PlayBefore repeats.
void kv_PlayerBgm::Pause() { push(kv_Make<kv_CmdBgmPause>(this)); }

void kv_PlayerBgm::Stop() {
  push(kv_Make<kv_CmdBgmStop>(this));
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->InitBGM();
}

// --- Reports ---

void kv_PlayerBgm::ChangeState(int state, const kv_SoundInfoArg* arg) {
  if (state == E_STATE_PLAYING || state == E_STATE_CROSSING) {
    if (!arg) return;
    if (auto* manager = kv_SoundManager::INST)
      manager->addEventListener<&kv_PlayerBgm::onSoundComplete>(kv_SoundManagerEvent::SOUND_COMPLETE, this);
  }
  switch (state) {
    case E_STATE_IDLE:
      // With -1, a later Resume asks for no volume of its own.
      m_StoppedPos = 0, m_StoppedVol = -1;
      setPiece({});
      m_crossing = {};
      break;
    case E_STATE_PAUSED:
      // Recorded first, since the channel is found by the active id that setPiece drops. The cid
      // is kept, so that PlayOn can recognise the paused sound.
      recordStoppedPoint();
      setPiece({.cid = m_piece.cid});
      m_crossing = {};
      break;
    case E_STATE_CONTINUE:
      recordStoppedPoint();
      break;
    case E_STATE_PLAYING:
      setPiece(*arg);
      break;
    case E_STATE_CROSSING:
      m_crossing = *arg;
      break;
    case E_STATE_CROSS_END:
      // The new piece takes the place of the old one, and m_crossing is left empty for the next
      // cross.
      setPiece(std::exchange(m_crossing, {}));
      break;
    default:
      break;
  }
  m_eState = state;
}

void kv_PlayerBgm::setPiece(kv_SoundInfoArg piece) {
  m_piece = piece;
  if (kv_SoundDuckingManager::INST) kv_SoundDuckingManager::INST->SetBGM(piece.activeId);
}

void kv_PlayerBgm::recordStoppedPoint() {
  const auto* channel = kv_SoundManager::INST ? kv_SoundManager::INST->GetSoundChannelInfo(m_piece.activeId) : nullptr;
  // If the sound has no channel any more, the earlier record stays.
  if (!channel) return;
  m_StoppedPos = channel->position();
  m_StoppedVol = channel->volume();
}

// Of the two pieces of a cross, the other one may go on.
void kv_PlayerBgm::onSoundComplete(const kv_SoundManagerEvent& event) {
  if (kv_SoundManager::INST->IsActive(event.activeID)) return;  // only a lap
  // A piece stopped by a command matches neither id, because the command changes the state before
  // it stops the sound. If one piece of a cross ends by itself, the state stays until the other is
  // gone too.
  if (event.activeID == m_crossing.activeId) m_crossing = {};
  else if (event.activeID == m_piece.activeId) setPiece({});
  else return;
  if (m_piece.activeId == -1 && m_crossing.activeId == -1) ChangeState(E_STATE_IDLE);
}

// --- Mute ---

void kv_PlayerBgm::SetMute(bool on) {
  m_bMute = on;
  // The volume is that of the whole category, so the other player falls silent as well, while
  // m_bMute makes only this one drop requests.
  if (auto* manager = kv_SoundManager::INST)
    manager->ChangeCategoryVolume(kv_SoundManager::BGM, on ? 0 : kv_SoundManager::StoredVolume(kv_SoundManager::BGM));
}

void kv_PlayerBgm::onActivate() {
  kv_Vars::bActivateApp = true;
  if (kv_SoundManager::INST) kv_SoundManager::INST->ChangeGlobalVolumeToDefault();
  // Must come before AskAgain: the scene that gets the music back will make requests, and Play
  // drops them while muted.
  SetMute(false);
  kv_BGMSceneMgr::INST().AskAgain();
}

void kv_PlayerBgm::onDeactivate() {
  kv_Vars::bActivateApp = false;
  if (kv_SoundManager::INST) kv_SoundManager::INST->ChangeGlobalVolumeTo(0);
  SetMute(true);
}
