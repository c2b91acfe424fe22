#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <set>

#include "base/maths/geometry.h"
#include "engine/input_queue.h"
#include "platform/input/input.h"

struct kv_TouchEventBuffer {
  std::uint32_t m_touchUID = 0;
  int m_eventType = 0;           // BUTTON_UP: ends, BUTTON_DOWN: begins, MOVE
  std::int64_t m_occurTime = 0;  // on the game clock
  kv_Point m_position;           // in the window
};

// The fingers on the screen, and how far two of them pinch. No layer is offered touches: taps and drags arrive as the
// mouse, and whoever handles that asks here how many fingers there are. Places are on the design screen.
class kv_Touch final : public kv_IBase {
 public:
  static inline kv_Touch* Inst = nullptr;
  using Convert = std::function<kv_Point(kv_Point)>;  // from the window to the design screen

  // Only what is aimed into the target's containers counts.
  kv_Touch(kv_Ref<platform::Notifier> stage, platform::DisplayContainer* target, Convert convert = nullptr);
  void dispose() override;
  void clear();

  bool Start();  // false: nothing to listen to
  void Stop();
  bool Pause() const { return m_pausing; }
  void setPause(bool pause);

  int GetHowManyTouch() const;
  bool IsMultiTouch() const { return GetHowManyTouch() >= 2; }
  double GetPinchDistance() const;  // of the first two fingers, 0 with fewer
  // How much closer they came in the frame before: positive while they close, negative while they spread.
  double GetPinchMoved() const { return m_pinchMoved; }

  bool Exist() const { return m_queue.size() != 0; }
  int Begin();
  const kv_TouchEventBuffer* NextBuffer();
  void End();

 private:
  struct TouchData {
    bool m_isTouched = false;
    kv_Point m_positionCurrent;
  };

  ~kv_Touch() override;
  void onTouch(const platform::TouchInput& input);
  void apply(const kv_TouchEventBuffer& event);
  void updatePinch();

  kv_Ref<platform::Notifier> m_stage;
  platform::DisplayContainer* m_target;
  Convert m_convert;
  kv_InputQueue<kv_TouchEventBuffer> m_queue;
  std::map<std::uint32_t, TouchData> m_touchDataMap;  // ordered: a pinch measures the same two fingers
  std::set<std::uint32_t> m_held;                     // as told by the window, before the frame knows
  bool m_pinchStarted = false, m_pausing = false;
  double m_pinchMoved = 0, m_pinchDistancePrev = 0;
};
