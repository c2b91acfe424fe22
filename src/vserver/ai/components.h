#pragma once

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

class kv_BehaviorTreeComponent final : public kv_ActorComponent {
 public:
  using kv_ActorComponent::kv_ActorComponent;
};

class kv_BlackboardComponent final : public kv_ActorComponent {
 public:
  using kv_ActorComponent::kv_ActorComponent;
};
