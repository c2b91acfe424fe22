#include "world/actions/char_time_line.h"

#include "model/model.h"
#include "resource/resource_factory.h"
#include "resource/resource_helper.h"
#include "world/entities/fsm_entity.h"

void kv_CharTimeLine::OnChangeAnimation(const kv_StateAniSetInfo*) {
  m_animation = m_owner.GetCurAnimation();
  if (!qd_ResourceHelper::IsValid(m_owner.Model()) || m_owner.IsModelReady()) return;
  if (std::exchange(m_isWaiting, true)) return;
  kv_ResourceFactory::ReserveEvent({&m_owner, [this] {
                                      m_isWaiting = false;
                                      OnChangeAnimation();
                                    }});
}

void kv_CharTimeLine::OnChangeDir() { m_animation = m_owner.GetCurAnimation(); }

void kv_CharTimeLine::OnClearAnimataion() {
  m_animation = nullptr;
  m_actionKey = 0;
  m_isWaiting = false;
}

double kv_CharTimeLine::Update(double elapsed) {
  kv_AniTimeController* clock = TimeController();
  if (!clock) return 0;
  const double used = clock->Update(elapsed);
  return std::abs(used - elapsed) < 0.001 ? elapsed : used;
}

kv_AniTimeController* kv_CharTimeLine::TimeController() const {
  return m_animation && m_animation->Core() ? &m_animation->TimeController() : nullptr;
}
