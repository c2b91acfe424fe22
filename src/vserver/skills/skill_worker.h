#pragma once

#include <cstdint>
#include <vector>

class vs_ActorEntity;
class vs_EntityFactory;
class vs_SkillStateSetInfo;
class vs_SkillTimeLine;
struct kv_SkillInfoType;

// What the skill state does at each state of a use's time line.

// Finds the targets of each launch of one use, and each of them only once.
class vs_SkillGatherer {
 public:
  vs_SkillGatherer() { m_reached.reserve(USUAL_MOST); }

  void ClearEntity() { m_reached.clear(); }  // for the next use
  void Gather(const kv_SkillInfoType& skill, const vs_ActorEntity& caster, vs_SkillStateSetInfo& use,
              vs_EntityFactory& registry);

 private:
  static constexpr std::size_t USUAL_MOST = 16;

  std::vector<std::uint32_t> m_reached;
};

// All that a handler works with, for the length of one call.
struct vs_SkillWork {
  const kv_SkillInfoType& skill;
  vs_SkillStateSetInfo& use;
  vs_ActorEntity& caster;
  vs_SkillGatherer& gatherer;
  const vs_SkillTimeLine& timeLine;
};

class vs_SkillStateBasicHandler {
 public:
  virtual ~vs_SkillStateBasicHandler() = default;

  int GetType() const { return 1; }
  virtual void Initialize() { Clear(); }
  void Clear() { m_bLaunched = m_bFinished = false; }

  virtual void OnProcess(const vs_SkillWork& work);
  // However the use has ended, and only the first time: a suicide dies, a friend takes leave.
  virtual void OnFinish(const vs_SkillWork& work);

 private:
  void _DoLaunch(const vs_SkillWork& work);

  bool m_bLaunched = false, m_bFinished = false;
};

// For a caster that moves. Its launches are seen from places along its way, where no enemy's skill finds it; the caster
// itself is put at the last of them when the use has run its course.
class vs_SkillStatePhysicsHandler final : public vs_SkillStateBasicHandler {
 public:
  void Initialize() override;
  void OnProcess(const vs_SkillWork& work) override;
  void OnFinish(const vs_SkillWork& work) override;

 private:
  static void _OnUpdateCasterPhysics(const vs_SkillWork& work);
  void _DoPreventGathering(vs_ActorEntity& caster, bool prevents);

  bool m_bPreventGathering = false;
};

// Gives each use of one caster the handler that it needs.
class vs_SkillStateWorker {
 public:
  void Initialize(const kv_SkillInfoType& skill);
  void OnProcess(vs_ActorEntity& caster, vs_SkillStateSetInfo& use, const vs_SkillTimeLine& timeLine) {
    handler().OnProcess({*m_skill, use, caster, m_gatherer, timeLine});
  }
  void OnFinish(vs_ActorEntity& caster, vs_SkillStateSetInfo& use, const vs_SkillTimeLine& timeLine) {
    handler().OnFinish({*m_skill, use, caster, m_gatherer, timeLine});
  }

 private:
  vs_SkillStateBasicHandler& handler();

  const kv_SkillInfoType* m_skill = nullptr;
  vs_SkillGatherer m_gatherer;
  vs_SkillStateBasicHandler m_standing;
  vs_SkillStatePhysicsHandler m_moving;
};
