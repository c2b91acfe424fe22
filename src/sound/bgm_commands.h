#pragma once

#include "sound/command_queue.h"
#include "sound/sound_fade.h"

// What the music players queue. Each command acts on its player's piece as that is when the command runs, and reports
// to the player what it did.

struct kv_eSndBgmPlayType {
  enum : int {
    TYPE_NEW,       // in place of the player's piece
    TYPE_CONTINUE,  // the piece goes on; one that is paused starts again, if the request is endless
    TYPE_CROSS      // beside the piece, which stops when the request before this one is over
  };
};

class kv_IPlayType {
 public:
  virtual int eType() const = 0;
  virtual int cid() const = 0;
  virtual double pos() const = 0;       // ms
  virtual double duration() const = 0;  // ms for which later requests wait; -1: they don't

 protected:
  ~kv_IPlayType() = default;
};

// One request for music.
class kv_BgmPlayInfo final : public kv_IBase, public kv_IPlayType {
 public:
  kv_BgmPlayInfo(int type, int cid, double duration, double pos = 0, double vol = -1)
      : m_type(type), m_cid(cid), m_duration(duration), m_pos(pos), m_vol(vol) {}

  int eType() const override { return m_type; }
  int cid() const override { return m_cid; }
  double pos() const override { return m_pos; }
  double duration() const override { return m_duration; }
  double vol() const { return m_vol; }  // -1: the sound's own. A continuation's includes the category's volume.
  void SetEType(int type) { m_type = type; }

 private:
  int m_type, m_cid;
  double m_duration, m_pos, m_vol;
};

struct kv_SoundInfoArg {
  int activeId = -1, cid = 0;
};

// A player as its commands see it.
class kv_IPlayerBgm {
 public:
  enum : int { E_STATE_IDLE, E_STATE_PAUSED, E_STATE_CONTINUE, E_STATE_PLAYING, E_STATE_CROSSING, E_STATE_CROSS_END };

  virtual void Play(const kv_Ref<kv_BgmPlayInfo>& playInfo, bool interrupt,
                    const kv_Ref<kv_ISoundFX>& fx = nullptr) = 0;
  virtual void Pause() = 0;
  virtual void Stop() = 0;
  virtual int GetActiveId() const = 0;  // -1 when nothing plays
  virtual void ChangeState(int state, const kv_SoundInfoArg* arg = nullptr) = 0;
  virtual int GetCurState() const = 0;
  virtual double GetStoppedPos() const = 0;
  virtual double GetStoppedVol() const = 0;
  virtual void SetStoppedVol(double vol) = 0;
  virtual int GetCrossingActiveId() const = 0;
  virtual int GetPlayingCid() const = 0;  // also of a piece that is paused; 0 for none

 protected:
  ~kv_IPlayerBgm() = default;
};

// Music always loops. At the limit of sounds a start waits and is tried again. The effect runs on when the command
// leaves, and completes if the command never gets to it.
class kv_CmdBgmPlay final : public kv_ICommand {
 public:
  kv_CmdBgmPlay(kv_Ref<kv_IPlayerBgm> player, kv_Ref<kv_BgmPlayInfo> request, bool interrupt, kv_Ref<kv_ISoundFX> fx)
      : m_player(std::move(player)), m_request(std::move(request)), m_interrupt(interrupt), m_fx(std::move(fx)) {}
  void dispose() override;

  double duration() const override { return m_request->duration(); }
  void Execute() override;
  bool IsExecuteComplete(double elapsed) override;
  bool IsInterruptable() const override { return m_interrupt; }
  bool IsDuplicatable() const override { return m_request->eType() == kv_eSndBgmPlayType::TYPE_CROSS; }
  void OnComplete(kv_ICommand*) override { endCross(); }
  kv_Ref<kv_ICommand> Clone() const override { return kv_Make<kv_CmdBgmPlay>(m_player, m_request, m_interrupt, m_fx); }
  void OnAlone() override { endCross(); }

 private:
  enum class Stage { Queued, Starting, Running, Over };

  void continuePiece();
  void tryStart();
  void applyEffect(int activeId);
  void endCross();

  const kv_Ref<kv_IPlayerBgm> m_player;
  const kv_Ref<kv_BgmPlayInfo> m_request;
  const bool m_interrupt;
  kv_Ref<kv_ISoundFX> m_fx;  // until it is applied
  Stage m_stage = Stage::Queued;
  int m_activeId = -1;  // of the piece that it started
  double m_elapsedMs = 0;
};

// What takes no time and is never dropped.
class kv_CmdBgmInstant : public kv_ICommand {
 public:
  double duration() const override { return 0; }
  bool IsExecuteComplete(double) override { return true; }
  bool IsInterruptable() const override { return false; }
  bool IsDuplicatable() const override { return false; }
  void OnComplete(kv_ICommand*) override {}
  bool SurvivesInterrupt() const override { return true; }
};

class kv_CmdBgmStop final : public kv_CmdBgmInstant {
 public:
  explicit kv_CmdBgmStop(kv_Ref<kv_IPlayerBgm> player) : m_player(std::move(player)) {}
  void Execute() override;
  kv_Ref<kv_ICommand> Clone() const override { return kv_Make<kv_CmdBgmStop>(m_player); }

 private:
  const kv_Ref<kv_IPlayerBgm> m_player;
};

class kv_CmdBgmPause final : public kv_CmdBgmInstant {
 public:
  explicit kv_CmdBgmPause(kv_Ref<kv_IPlayerBgm> player) : m_player(std::move(player)) {}
  void Execute() override;
  kv_Ref<kv_ICommand> Clone() const override { return kv_Make<kv_CmdBgmPause>(m_player); }

 private:
  const kv_Ref<kv_IPlayerBgm> m_player;
};
