#pragma once

#include <array>
#include <deque>
#include <vector>

#include "objects/ref.h"

// Music changes by commands that wait their turn, so that no request cuts into a piece that is still fading or
// crossing.

class kv_ICommand : public kv_IBase {
 public:
  static constexpr double ENDLESS = -1;

  virtual double duration() const = 0;  // ms; an endless one leaves as soon as another waits
  virtual void Execute() = 0;
  virtual bool IsExecuteComplete(double elapsed) = 0;  // asked in each later update; seconds
  virtual bool IsInterruptable() const = 0;            // it ends what runs and what waits before it
  virtual bool IsDuplicatable() const = 0;             // it runs beside the others
  virtual void OnComplete(kv_ICommand* next) = 0;      // it leaves, and is disposed after this
  virtual kv_Ref<kv_ICommand> Clone() const = 0;       // the same request, not yet started

  virtual bool SurvivesInterrupt() const { return false; }  // it is carried out rather than dropped
  virtual void OnAlone() {}                                 // in each update in which nothing runs beside it
};

struct kv_ESndCmdQueueChannel {
  enum : int { CMD_CHANNEL_BGM, CMD_CHANNEL_INTERACTION_VOICE, MAX };  // only the first is processed
};

// First in, first out, for each channel. What it drops it does not dispose.
class kv_SndCmdQueueMgr {
 public:
  static kv_SndCmdQueueMgr& INST();
  void dispose() { RemoveAllCmd(); }

  void PushCmd(int channel, kv_Ref<kv_ICommand> command) { queue(channel).push_back(std::move(command)); }
  kv_Ref<kv_ICommand> PopNextCmd(int channel);
  kv_ICommand* GetNextCmd(int channel) { return GetAtCmdWithExecuteSequenceIndex(channel, 1); }
  kv_ICommand* GetAtCmdWithExecuteSequenceIndex(int channel, int position);  // 1 runs next; null when there is none
  int GetCmdLength(int channel) { return int(queue(channel).size()); }

  void RemoveCmdBeforeIndex(int channel, int index);  // the oldest, until index + 1 are left
  void RemoveAllCmd();
  void RemoveAllCmdByChannel(int channel);  // ignores an unknown one

 private:
  using Queue = std::deque<kv_Ref<kv_ICommand>>;
  Queue& queue(int channel) { return m_queues.at(std::size_t(channel)); }

  std::array<Queue, kv_ESndCmdQueueChannel::MAX> m_queues;
};

// Works through one channel, and holds the commands that run.
class kv_SndCmdRunner {
 public:
  explicit kv_SndCmdRunner(int channel) : m_channel(channel) {}

  void Update(double elapsed);
  void Clear();  // disposes those that run

 private:
  void endFinished(double elapsed);
  void interrupt();
  void startWaiting();
  void leave(kv_ICommand& command) const;

  const int m_channel;
  std::vector<kv_Ref<kv_ICommand>> m_executing;
};
