#pragma once

#include <cstdint>

#include "platform/loop.h"
#include "platform/notifier.h"

// The two clocks of the client, in milliseconds. The game clock follows the real one at the battle's speed and stands
// still while anybody holds a pause key; game logic, animation and schedules read it. What must go on during a pause
// reads the real clock.
namespace qd_TimeHelper {

enum Key : std::uint32_t {
  Key_Information = 1,   // information guides
  Key_BattleEffect = 2,  // a cut-in that plays over the battle
  Key_MissionBrief = 4,  // the mission brief as the dialog to give up
  Key_Debugger = 8,
  Key_StandingFight = 16,  // a mission of the virtual server waits for the client to load or to reconnect
  Key_System = 0x10000000  // a phone's application is inactive during a single-player mission
};

std::int64_t GetTickCount();
std::int64_t GetRealTickCount();

void PauseTick(std::uint32_t key);
void ResumeTick(std::uint32_t key);
void ResetPauseTick();  // lets go of every key; speed 1, though the next pause ends in the last speed set
bool IsPaused();
std::int64_t GetPauseTatalTick();  // spent paused since the last reset, in real time
std::int64_t GetUnpausedTick();    // counts the real time outside pauses

void SetTimeScale(double value);                                // 0.1 to 10; ignored during a pause
double GetTimeScale();                                          // 0 during a pause
inline const kv_EventType<> SCALE_CHANGED{"TimeScaleChanged"};  // also when a pause begins or ends
platform::Notifier& notices();

double Trim(double value);  // to three decimals
bool IsEqualTrim(double a, double b);

// The server's time in seconds, counted on from the moment of the request.
void ReqServerTimeStamp();
void RecvServerTimeStamp(double seconds);
double GetServerTimeStamp();

void reset();

}  // namespace qd_TimeHelper

// Allows one cycle a period. The first comes no earlier than one period after the clock's start.
class kv_Cycle {
 public:
  explicit kv_Cycle(std::int64_t cycleMs, bool usingRealTick = false) : m_cycle(cycleMs), m_real(usingRealTick) {}

  bool CanCycle();  // true starts the next period
  void ResetCycle() { m_before = now(); }
  void ResetForce(std::int64_t nextDelay) { m_before = now() - m_cycle + nextDelay; }
  std::int64_t GetCycleTick() const { return m_cycle; }
  std::int64_t RemainCycle() const { return now() - m_before - m_cycle; }  // negative while waiting

 private:
  std::int64_t now() const { return m_real ? qd_TimeHelper::GetRealTickCount() : qd_TimeHelper::GetTickCount(); }
  std::int64_t m_cycle, m_before = 0;
  bool m_real;
};

// A timer that tells its listeners of its start, its stop and each expiry.
class kv_Timer : public platform::Notifier {
 public:
  static inline const kv_EventType<> TIMER{"timer"}, START{"TimerStart"}, STOP{"TimerStop"};

  explicit kv_Timer(double delayMs, int repeatCount = 0);
  void start();
  void stop();
  void reset() { m_timer.reset(); }
  void setDelay(double ms) { m_timer.setDelay(ms); }
  bool running() const { return m_timer.running(); }
  void dispose() override;

 private:
  platform::Timer m_timer;
};
