/*
 * Takes touches from the stage as they arrive and applies them to a map of fingers once a frame.
 * onTouch() filters the input and fills the queue. A frame then calls Begin(), NextBuffer() until
 * it gives null, and End(), which measures the pinch from the map. m_held follows the window at
 * once and so runs ahead of the map; End() uses it to lift fingers whose end was never applied.
 */
#include "engine/touch.h"

#include <algorithm>

#include "base/time/time_helper.h"

namespace {

int typeOf(platform::TouchInput::Kind kind) {
  switch (kind) {
    case platform::TouchInput::Begin:
      return kv_EMouseEventType::BUTTON_DOWN;
    case platform::TouchInput::Move:
      return kv_EMouseEventType::MOVE;
    default:
      // Whatever is neither a begin nor a move counts as a lift.
      return kv_EMouseEventType::BUTTON_UP;
  }
}

}  // namespace

kv_Touch::kv_Touch(kv_Ref<platform::Notifier> stage, platform::DisplayContainer* target, Convert convert)
    : m_stage(std::move(stage)), m_target(target), m_convert(std::move(convert)) {
  Inst = this;
}

kv_Touch::~kv_Touch() {
  if (Inst == this) Inst = nullptr;
}

void kv_Touch::dispose() {
  // Must come before m_stage is dropped, since Stop() needs it to unsubscribe.
  Stop();
  clear();
  m_stage = nullptr;
  m_convert = nullptr;
  if (Inst == this) Inst = nullptr;
  kv_IBase::dispose();
}

void kv_Touch::clear() {
  m_queue.clear();
  m_touchDataMap.clear();
  m_held.clear();
}

bool kv_Touch::Start() {
  if (!m_stage) return false;
  m_stage->add<&kv_Touch::onTouch>(platform::TOUCH, this);
  return true;
}

void kv_Touch::Stop() {
  if (m_stage) m_stage->remove<&kv_Touch::onTouch>(platform::TOUCH, this);
}

void kv_Touch::setPause(bool pause) {
  // Setting the same value again keeps the fingers. A real change forgets them, also those still
  // on the screen.
  if (std::exchange(m_pausing, pause) != pause) clear();
}

// A finger that came down in the game is lifted whatever lies under it then.
void kv_Touch::onTouch(const platform::TouchInput& input) {
  const int type = typeOf(input.kind);
  const bool ending = type == kv_EMouseEventType::BUTTON_UP && m_held.contains(input.id);
  if (m_pausing || (!ending && !kv_IsGameInput(*m_target, input.target))) return;
  if (type == kv_EMouseEventType::BUTTON_DOWN) m_held.insert(input.id);
  if (type == kv_EMouseEventType::BUTTON_UP) m_held.erase(input.id);

  const kv_TouchEventBuffer event{input.id, type, qd_TimeHelper::GetTickCount(), {input.x, input.y}};
  kv_TouchEventBuffer* last = m_queue.last();
  if (!m_queue.full() && last && last->m_touchUID == input.id && last->m_eventType == type) *last = event;
  else m_queue.push(event);
}

int kv_Touch::Begin() {
  // A lifted finger stays in the map, with its last place, until the next frame begins.
  std::erase_if(m_touchDataMap, [](auto& point) { return !point.second.m_isTouched; });
  return m_queue.begin();
}

const kv_TouchEventBuffer* kv_Touch::NextBuffer() {
  const kv_TouchEventBuffer* event = m_queue.next();
  if (event) apply(*event);
  return event;
}

void kv_Touch::apply(const kv_TouchEventBuffer& event) {
  TouchData& point = m_touchDataMap[event.m_touchUID];
  // A move does not touch the flag: a finger whose begin was never applied gets an entry here, but
  // is not counted.
  if (event.m_eventType != kv_EMouseEventType::MOVE)
    point.m_isTouched = event.m_eventType == kv_EMouseEventType::BUTTON_DOWN;
  if (event.m_eventType != kv_EMouseEventType::BUTTON_UP)
    point.m_positionCurrent = m_convert ? m_convert(event.m_position) : event.m_position;
}

// An end that was not applied, because input was locked or the queue full, still lifts the finger.
void kv_Touch::End() {
  // The queue goes even if it was not read to its end. The loop only lifts fingers, and the pinch
  // comes last because it counts those that remain.
  m_queue.clear();
  for (auto& [id, point] : m_touchDataMap)
    if (!m_held.contains(id)) point.m_isTouched = false;
  updatePinch();
}

void kv_Touch::updatePinch() {
  const bool pinching = IsMultiTouch();
  const double distance = GetPinchDistance();
  // A distance of 200 before and 180 now gives 20. The first frame with two fingers gives 0, for
  // it has nothing to compare with.
  m_pinchMoved = pinching && m_pinchStarted ? m_pinchDistancePrev - distance : 0;
  m_pinchDistancePrev = distance;
  m_pinchStarted = pinching;
}

int kv_Touch::GetHowManyTouch() const {
  return int(std::ranges::count_if(m_touchDataMap, [](auto& point) { return point.second.m_isTouched; }));
}

double kv_Touch::GetPinchDistance() const {
  const TouchData* first = nullptr;
  for (const auto& [id, point] : m_touchDataMap) {
    if (!point.m_isTouched) continue;
    if (first) return qd_PointHelper::Dist(first->m_positionCurrent, point.m_positionCurrent);
    first = &point;
  }
  return 0;
}
