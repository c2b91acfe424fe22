/*
 * Carries out queued music requests on the sound manager and reports each change to the player
 * through ChangeState. A play command continues the player's piece or starts another, tries a
 * start again in later updates while there are too many sounds, and then counts its time. The
 * commands read the player's ids when they run, so what ran before them decides which piece they
 * act on. They need kv_SoundManager::INST to be set.
 */
#include "sound/bgm_commands.h"

#include "sound/sound_manager.h"

namespace {

kv_SoundManager& manager() { return *kv_SoundManager::INST; }  // who runs the commands

// The player hears of it first, since the stop's listeners may ask it.
void stopPiece(kv_IPlayerBgm& player, int state) {
  // Read before the change of state, which makes the player forget this id or replace it with that
  // of the crossing piece.
  const int piece = player.GetActiveId();
  player.ChangeState(state);
  manager().Stop(piece);
}

}  // namespace

void kv_CmdBgmPlay::dispose() {
  m_stage = Stage::Over;
  applyEffect(-1);
  kv_ICommand::dispose();
}

void kv_CmdBgmPlay::Execute() {
  if (m_stage != Stage::Queued) return;
  m_stage = Stage::Starting;
  if (m_request->eType() == kv_eSndBgmPlayType::TYPE_NEW) stopPiece(*m_player, kv_IPlayerBgm::E_STATE_IDLE);
  if (m_request->eType() == kv_eSndBgmPlayType::TYPE_CONTINUE) continuePiece();
  // Still Starting after continuePiece means that nothing is active and the request is endless, so
  // the sound is started anew.
  if (m_stage == Stage::Starting) tryStart();
}

bool kv_CmdBgmPlay::IsExecuteComplete(double elapsed) {
  if (m_stage == Stage::Running) m_elapsedMs += elapsed * 1000;
  if (m_stage == Stage::Starting) tryStart();
  // Updates of 0.2 s add up to 200, 400 and 600 ms, so a duration of 500 ends in the third.
  return m_stage == Stage::Over || (m_stage == Stage::Running && duration() != ENDLESS && !(m_elapsedMs < duration()));
}

void kv_CmdBgmPlay::continuePiece() {
  const int piece = m_player->GetActiveId();
  if (piece == -1 && duration() == ENDLESS) return;  // it is started again
  m_stage = Stage::Running;
  const double categoryVolume = manager().GetCategoryVolume(kv_SoundManager::BGM);
  // The category's volume is divided out: 0.4 with the category at 0.5 asks for a level of 0.8. At
  // -1 the level stays as it is.
  if (m_request->vol() != -1 && categoryVolume > 0) {
    manager().StopFade(piece);
    manager().ChangeLevelTo(piece, m_request->vol() / categoryVolume);
  }
  if (m_player->GetActiveId() != -1) m_player->ChangeState(kv_IPlayerBgm::E_STATE_CONTINUE);
  applyEffect(piece);
}

void kv_CmdBgmPlay::tryStart() {
  if (manager().IsOverSound()) return;
  const int cid = m_request->cid();
  // A cross with an effect starts silent, and the effect brings up the volume.
  double pos = m_request->pos(), vol = IsDuplicatable() && m_fx ? 0 : m_request->vol();
  if (m_request->eType() == kv_eSndBgmPlayType::TYPE_CONTINUE) {
    const double categoryVolume = manager().GetCategoryVolume(kv_SoundManager::BGM);
    vol = vol != -1 && categoryVolume > 0 ? vol / categoryVolume : -1;
    // The pause may have been queued just before this, when the request could not know the place yet.
    if (m_player->GetCurState() == kv_IPlayerBgm::E_STATE_PAUSED && m_player->GetPlayingCid() == cid)
      pos = m_player->GetStoppedPos();
  }

  const platform::SoundBatch batch;  // the ducker learns of the piece before it is heard
  // A cid of 0 starts nothing, so a TYPE_NEW with it only stops the piece.
  m_activeId = cid == 0 ? -1 : manager().PlaySound(cid, true, std::nullopt, kv_eAttenuatorType::TYPE_LINEAR, pos, vol);
  m_stage = m_activeId == -1 ? Stage::Over : Stage::Running;
  if (m_stage == Stage::Over) return;
  const kv_SoundInfoArg started{m_activeId, cid};
  // The player holds one crossing piece only, so the earlier one must become its main piece before
  // this one is reported.
  if (IsDuplicatable() && m_player->GetCrossingActiveId() != -1)  // a cross before this one is not over
    stopPiece(*m_player, kv_IPlayerBgm::E_STATE_CROSS_END);
  m_player->ChangeState(IsDuplicatable() ? kv_IPlayerBgm::E_STATE_CROSSING : kv_IPlayerBgm::E_STATE_PLAYING, &started);
  applyEffect(m_activeId);
}

void kv_CmdBgmPlay::applyEffect(int activeId) {
  // m_fx is emptied before the call, so the effect is applied once, even if Active leads back
  // here.
  if (const auto fx = std::exchange(m_fx, nullptr)) fx->Active(activeId);
}

void kv_CmdBgmPlay::endCross() {
  // OnAlone comes here in update after update, but E_STATE_CROSS_END empties the player's crossing
  // id, so the old piece is stopped only once.
  if (m_activeId != -1 && m_player->GetCrossingActiveId() == m_activeId)
    stopPiece(*m_player, kv_IPlayerBgm::E_STATE_CROSS_END);
}

void kv_CmdBgmStop::Execute() { stopPiece(*m_player, kv_IPlayerBgm::E_STATE_IDLE); }

void kv_CmdBgmPause::Execute() {
  // Without an active piece the state stays as it is, and idle does not turn into paused.
  if (m_player->GetActiveId() != -1) stopPiece(*m_player, kv_IPlayerBgm::E_STATE_PAUSED);
}
