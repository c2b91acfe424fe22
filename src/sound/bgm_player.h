#pragma once

#include "sound/bgm_commands.h"

struct kv_SoundManagerEvent;

// Takes requests for music, which run in their order from the sound manager's next update on, and knows what its
// commands last reported. A piece that somebody else stops leaves it idle. While it is muted, requests to play are
// lost.
//   auto& music = kv_PlayerBgm::INST();
//   music.Play(music.CreatePlayInfo(kv_eSndBgmPlayType::TYPE_NEW, kv_PlayerBgm::DURATION_ENDLESS, soundId), false);
class kv_PlayerBgm : public kv_IBase, public kv_IPlayerBgm {
 public:
  static constexpr int DEFAULT_FADE_TIME = 500, DURATION_ENDLESS = -1;  // ms, as all times here

  static kv_PlayerBgm& INST();  // for the world, stories and results
  kv_PlayerBgm();
  void dispose() override;  // the next INST() is a new one

  // A continuation takes the player's sound and stopped position instead. Null for an unknown type.
  kv_Ref<kv_BgmPlayInfo> CreatePlayInfo(int type, double duration, int cid = 0, double pos = 0, double vol = -1) const;
  void Play(const kv_Ref<kv_BgmPlayInfo>& playInfo, bool interrupt, const kv_Ref<kv_ISoundFX>& fx = nullptr) override;
  void PlayOn(int soundCid);  // the piece that was paused last goes on from there, any other begins
  bool PlayBefore();          // the request before the latest one again; false when there is none
  bool PlayLast();            // the latest one's sound from its beginning
  void Resume();
  void FadeOut(double fadeTime = DEFAULT_FADE_TIME, kv_Call<> onComplete = nullptr);  // it plays on at volume 0
  void PlayWithCrossFadeChange(int soundCid, int fadeTime);
  void PlayWithFadeOutChange(int soundCid, int fadeTime);  // the new piece does not fade in
  void Pause() override;
  void Stop() override;
  void SetMute(bool on);

  void ChangeState(int state, const kv_SoundInfoArg* arg = nullptr) override;
  int GetCurState() const override { return m_eState; }
  int GetPlayingCid() const override { return m_piece.cid; }
  int GetActiveId() const override { return m_piece.activeId; }
  int GetCrossingActiveId() const override { return m_crossing.activeId; }
  double GetStoppedPos() const override { return m_StoppedPos; }
  double GetStoppedVol() const override { return m_StoppedVol; }
  void SetStoppedVol(double vol) override { m_StoppedVol = vol; }

 private:
  void changeTo(int soundCid, int fadeTime, bool fadesIn);
  void setPiece(kv_SoundInfoArg piece);
  void recordStoppedPoint();
  void onSoundComplete(const kv_SoundManagerEvent& event);
  void onActivate();
  void onDeactivate();

  kv_SoundInfoArg m_piece, m_crossing;
  double m_StoppedPos = 0, m_StoppedVol = 0;  // when the piece was last paused or continued
  int m_eState = E_STATE_IDLE;
  kv_Ref<kv_BgmPlayInfo> m_LastPlayInfo, m_BeforePlayInfo;
  bool m_bMute = false;
};

// The second player, for screens with music of their own. Its requests wait in the same queue.
class kv_PlayerUIBgm final : public kv_PlayerBgm {
 public:
  static kv_PlayerUIBgm& INST();

  void PlayWithUISoundInfo(int key) { PlayOn(key); }  // the sound id

  bool IsStage = true, IsChangedToSceneBgm = false;  // its users' own
};
