#pragma once

#include <any>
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

// A box that may stand at an angle. No file fills one.
struct kv_OBB {
  kv_Point center, halfSize;
  double radians = 0;
};

class kv_Resource_CoreModel final : public kv_Resource_Core {
 public:
  using Signals = std::vector<std::unique_ptr<kv_Signal>>;    // in the order in which they fire
  using VisitSignal = std::function<bool(const kv_Signal&)>;  // every walk goes on until its function gives false

  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  const kv_Rectangle& PickAABB() const { return m_file.pickBox; }
  const kv_Rectangle& ViewAABB() const { return m_file.viewBox; }
  const kv_Rectangle& SnapBox() const { return m_file.snapBox; }
  const kv_OBB& OBB() const { return m_OBB; }
  const kv_Matrix3D& LocalMatrix() const { return m_file.matrix; }
  const kv_ColorMatrix& LocalColor() const { return m_file.color; }
  kv_Point EffNodeOffset() const { return m_file.effectOffset; }
  int BlendMode() const { return m_file.blendMode; }
  unsigned Radius() const { return m_file.radius; }

  // What gives a pointer gives null where there is none.

  std::vector<std::uint32_t> ActionTypeList() const { return m_actions; }
  bool CheckDuplicationForAction(std::uint32_t actionKey) const;  // whether it is listed
  const std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>>& LinkedAnimation() const { return m_animations; }
  kv_Resource_MeshANI* GetAnimation(std::uint32_t actionKey, std::uint32_t dir) const;

  const std::map<std::uint32_t, Signals>& LinkedSignals() const { return m_signals; }
  const Signals* SignalsOf(std::uint32_t actionKey, std::uint32_t dir) const;
  bool IsExist_Signal(std::uint32_t mergedKey, const kv_Signal* signal) const;
  // The one at the same place among those for looking the other way.
  const kv_Signal* GetMirroringSignal(std::uint32_t mergedKey, const kv_Signal* signal) const;
  void ForEach_Signals(const VisitSignal& visit) const;
  void ForEach_Signal(std::uint32_t actionKey, std::uint32_t dir, const VisitSignal& visit) const;
  void ForEachSignalBullet(std::uint32_t actionKey, const VisitSignal& visit) const;  // its damage events
  // The speed of the missile that a normal or critical attack fires, 0 without one.
  int GetAttackSignalBulletVel(bool critical) const;

  const MoverDataBase* GetPhysMoverData(std::uint32_t actionKey) const;
  bool HasPhysMoverData(std::uint32_t actionKey, std::uint32_t dir) const;
  const kv_MassAnitimeContainer* GetMassDataContainer(std::uint32_t actionKey) const;
  bool HasMassContainer(std::uint32_t actionKey) const { return m_masses.contains(actionKey); }
  const kv_ModelTimeData* GetModelTimeData(int stateType, int stateKey) const;  // of two alike the later one
  void ForEachTimeData(const std::function<bool(const kv_ModelTimeData&)>& visit) const;

  // --- Editing, for tools (model_editing.cpp). What is removed is deleted, so no entity may be playing it. ---

  kv_ModelFile toFile() const;  // the listed actions as they are now

  void setPickAABB(const kv_Rectangle& box) { m_file.pickBox = box; }
  void setViewAABB(const kv_Rectangle& box) { m_file.viewBox = box; }
  void setSnapBox(const kv_Rectangle& box);  // its sides from 0 to 128
  void setLocalMatrix(const kv_Matrix3D& matrix) { m_file.matrix = matrix; }
  void setLocalColor(const kv_ColorMatrix& color) { m_file.color = color; }
  void setEffNodeOffset(kv_Point offset) { m_file.effectOffset = offset; }
  void setBlendMode(int mode) { m_file.blendMode = mode; }
  void setRadius(unsigned radius) { m_file.radius = radius; }

  bool AddAction(std::uint32_t actionKey);  // false when it is listed
  bool DelAction(std::uint32_t actionKey);  // with its animations; its signals, mover and masses stay
  void DelActionAll();

  // Null when there is one already, or no such file.
  kv_Resource_MeshANI* AddAnimation(std::uint32_t actionKey, std::uint32_t dir, std::string_view path);
  bool DelAnimation(std::uint32_t actionKey, std::uint32_t dir);
  void DelAnimationAll(std::uint32_t actionKey);  // of both facings
  void SetInvert(std::uint32_t actionKey, std::uint32_t dir, bool invert);
  void SetClipRect(std::uint32_t actionKey, std::uint32_t dir, bool enable, const kv_Rectangle& clip);

  kv_Signal* AddSignal(std::uint32_t actionKey, std::uint32_t dir, kv_Signal signal);  // as the last
  void RemoveSignal(std::uint32_t mergedKey, const kv_Signal* signal);
  bool ChangeSignalDirection(std::uint32_t actionKey, std::uint32_t dir, const kv_Signal* signal);
  // Gives each mirroring effect to the right its partner: the effect at the same place of the list to the left.
  void SetLinkableSignal(std::uint32_t actionKey);

  void AddPhysMoverData(std::uint32_t actionKey, MoverDataBase mover);  // in place of the one before
  void RemovePhysMoverData(std::uint32_t actionKey);

  kv_MassAnitimeContainer* CreateMassContainer(std::uint32_t actionKey, bool isTargetAsPos);  // null when there is one
  void RemoveMassContainer(std::uint32_t actionKey) { m_masses.erase(actionKey); }
  // These three change nothing without a container. The first makes a motion at an even speed.
  kv_MassData CreateMassData(std::uint32_t actionKey, double startTime, double duration, double distRate,
                             double distAbs, bool linked);
  void AddMassData(std::uint32_t actionKey, const kv_MassData& record);
  bool RemoveMassDataAt(std::uint32_t actionKey, int index);

  kv_ModelTimeData& CreateModelTimeData(int stateType, int stateKey);  // or the one that there is

 protected:
  bool Deserialize(const kv_Content& content) override;
  void OnComplete(int code) override;

 private:
  bool add(kv_ModelFile::Action& action);
  kv_ModelFile::Action toAction(std::uint32_t actionKey) const;
  std::unique_ptr<kv_Signal> takeSignal(std::uint32_t mergedKey, const kv_Signal* signal);

  kv_ModelFile m_file;  // its actions and times have moved into the tables below
  kv_OBB m_OBB;
  std::vector<std::uint32_t> m_actions;  // a file may list one twice
  std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>> m_animations;
  std::map<std::uint32_t, std::vector<kv_AniTimeBlockData>> m_waitingBlocks;  // until the animations have loaded
  std::map<std::uint32_t, Signals> m_signals;
  std::map<std::uint32_t, MoverDataBase> m_movers;
  std::map<std::uint32_t, kv_MassAnitimeContainer> m_masses;
  std::map<std::pair<int, int>, kv_ModelTimeData> m_times;
};

class kv_Resource_Model final : public kv_Resource_Inst {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  void dispose() override;
  bool CreateInst(int code) override;  // false the second time
  kv_Resource_CoreModel* Core() const { return static_cast<kv_Resource_CoreModel*>(core()); }

  // The entity's own animation, made when it is first asked for. Null until the model has loaded, and for a direction
  // in which the action has none: no other one takes its place.
  kv_Resource_MeshANI* Get(std::uint32_t actionKey, std::uint32_t dir);
  bool Has(std::uint32_t actionKey, std::uint32_t dir) const;
  const std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>>& FrameAnimations();  // makes all that there are

  void Clear();  // disposes its animations and values; it has none from then on
  // After Clear(), new animations that look like the core's, but have no time blocks and don't know that they mirror.
  void InvalidateFrames();

  // Whatever its owner wants to keep with it. An object is kept as a kv_Ref<kv_IBase>, which Clear() disposes.
  void SaveValue(const std::string& key, std::any value) { m_values[key] = std::move(value); }
  std::any LoadValue(const std::string& key) const;  // empty when there is none
  bool HasValue(const std::string& key) const;       // an empty reference is none
  void ClearValues() { m_values.clear(); }           // disposes nothing

 private:
  const kv_Resource_MeshANI* find(std::uint32_t key) const;
  kv_Resource_MeshANI* make(std::uint32_t key, const kv_Resource_MeshANI& linked);

  std::map<std::uint32_t, kv_Ref<kv_Resource_MeshANI>> m_animations;
  std::map<std::string, std::any> m_values;
  bool m_isCreated = false, m_isCleared = false;
};
