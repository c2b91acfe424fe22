#pragma once

#include <vector>

#include "objects/call.h"
#include "platform/display/display.h"

// The course of a loading screen: to black, wait, clear again; its two queues, the engine's locks and the music. What
// it shows while it waits is the subclass's. Others use it through game/scenes/loading/loading_bar_helper.h.
class LoadingBar : public platform::DisplayContainer {
 public:
  static constexpr double FADING_TIME = 0.5;  // seconds

  struct Order {
    bool tipEnabled = false;
    int targetMissionCID = 0;  // whose tips are preferred
    bool isFade = false;       // black, without the picture
  };

  void dispose() override;

  void Start(platform::Stage& targetStage, const Order& order);
  void TryEnding() { m_isTryingToEnd = true; }
  bool isLoading() const { return m_state != IDLE; }

  void reserveLoadingEvent(kv_Call<> callback);  // nothing for none
  void reserveLeavingEvent(kv_Call<> callback);

 protected:
  virtual bool loadingBarInit() = 0;  // false: the picture does not fill the stage, so the black stays under it
  virtual void loadingBarExit() = 0;
  virtual void loopCall(double elapsed) = 0;

  const Order& order() const { return m_order; }
  unsigned startedCount() const { return m_startedCount; }  // in this run, with the present one

 private:
  enum State { IDLE, STARTING, LOADING, ENDING, EXIT };
  using Queue = std::vector<kv_Call<>>;

  void onFrame();
  void darken(double elapsed);
  void wait(int elapsedMs);
  void beginEnding();
  void clear(double elapsed);
  void finish();
  static void run(Queue& queue);
  void ChangeSoundVolTo(double volume) const;

  Order m_order;
  State m_state = IDLE;
  Queue m_loadingEvents, m_leavingEvents;
  const kv_Ref<platform::DisplayContainer> m_black = kv_Make<platform::DisplayContainer>();
  bool m_isTryingToEnd = false;
  unsigned m_startedCount = 0;
  std::int64_t m_beforeTick = 0;
  std::int64_t m_idleMs = 0;  // of waiting with nothing left to load
  double m_startVolume = 1;   // of the music
};
