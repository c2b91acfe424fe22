#pragma once

#include <functional>
#include <map>
#include <memory>

#include "model/mesh_ani.h"
#include "model/model_file.h"

// Models: what a character looks like in all its actions, and what happens in them. The core is the file with its
// animations at hand; each entity that shows it has an instance, so that it plays them in its own time.
//
// Both file animations, signals and movers under merged keys: see action_key.h. Movers and the signals of every
// direction stand under kv_eDIR::ALL, masses under the action key alone.

class kv_Resource_CoreModel final : public kv_Resource_Core {
 public:
  using Signals = std::vector<std::unique_ptr<kv_Signal>>;  // in the order in which they fire

  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  const kv_Rectangle& PickAABB() const { return m_file.pickBox; }
  const kv_Rectangle& ViewAABB() const { return m_file.viewBox; }
  const kv_Rectangle& SnapBox() const { return m_file.snapBox; }
  const kv_Matrix3D& LocalMatrix() const { return m_file.matrix; }
  const kv_ColorMatrix& LocalColor() const { return m_file.color; }
  kv_Point EffNodeOffset() const { return m_file.effectOffset; }
  int BlendMode() const { return m_file.blendMode; }
  unsigned Radius() const { return m_file.radius; }

  std::vector<std::uint32_t> ActionTypeList() const;
  const std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>>& LinkedAnimation() const { return m_animations; }

  const std::map<std::uint32_t, Signals>& LinkedSignals() const { return m_signals; }
  const Signals* SignalsOf(std::uint32_t actionKey, std::uint32_t dir) const;
  void ForEach_Signals(const std::function<bool(const kv_Signal&)>& visit) const;  // until it gives false
  // The speed of the missile that a normal or critical attack fires, 0 without one.
  int GetAttackSignalBulletVel(bool critical) const;

  // Null where there is none.
  const MoverDataBase* GetPhysMoverData(std::uint32_t actionKey) const;
  const kv_MassAnitimeContainer* GetMassDataContainer(std::uint32_t actionKey) const;
  const kv_ModelTimeData* GetModelTimeData(int stateType, int stateKey) const;  // of two alike the later one
  void ForEachTimeData(const std::function<bool(const kv_ModelTimeData&)>& visit) const;

 protected:
  bool Deserialize(const kv_Content& content) override;
  void OnComplete(int code) override;

 private:
  bool addAnimations(const kv_ModelFile::Action& action);
  void addSignals(const kv_ModelFile::Action& action);

  kv_ModelFile m_file;
  std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>> m_animations;
  std::map<std::uint32_t, Signals> m_signals;
};

class kv_Resource_Model final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  void dispose() override;
  kv_Resource_CoreModel* Core() const { return static_cast<kv_Resource_CoreModel*>(core()); }

  // The entity's own animation, made when it is first asked for. Null until the model has loaded, and for a direction
  // in which the action has none: no other one takes its place.
  kv_Resource_MeshANI* Get(std::uint32_t actionKey, std::uint32_t dir);
  bool Has(std::uint32_t actionKey, std::uint32_t dir) const;
  const std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>>& FrameAnimations();  // makes all that there are

 private:
  const kv_Resource_MeshANI* find(std::uint32_t key) const;
  kv_Resource_MeshANI* make(std::uint32_t key, const kv_Resource_MeshANI& linked);

  std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>> m_animations;
};
