#pragma once

#include <cstdint>

class vs_ActorEntity;

// A part of an actor's behaviour, ticked at each of its steps.
class kv_ActorComponent {
 public:
  explicit kv_ActorComponent(vs_ActorEntity& owner) : m_owner(owner) {}
  virtual ~kv_ActorComponent() = default;

  virtual void InitializeComponent() {}
  virtual void TickComponent(double /*elapsed*/) {}

 protected:
  vs_ActorEntity& m_owner;
};

// When its actor thinks next, on the game clock. The id sets the beat, so that a crowd does not think in one step.
class kv_BlackboardComponent final : public kv_ActorComponent {
 public:
  static constexpr int THINK_MS = 100;

  using kv_ActorComponent::kv_ActorComponent;
  void InitializeComponent() override { planNextThink(); }

  bool isThinkDue() const;
  void planNextThink();

 private:
  std::int64_t m_nextThinkTick = 0;
};

// Lets its actor think whenever the blackboard says so, while the mission is being played. Corpses think too: a boss's
// death ends missions.
class kv_BehaviorTreeComponent final : public kv_ActorComponent {
 public:
  using kv_ActorComponent::kv_ActorComponent;
  void TickComponent(double elapsed) override;
};
