#pragma once

#include <optional>

#include "objects/call.h"
#include "resource/resource_cacher.h"

// What is left out stays as it was.
struct kv_TransformerProperties {
  std::optional<int> dragon_cid = std::nullopt;
  std::optional<double> dragon_duration = std::nullopt;  // seconds
};

// Another form that an actor can take for a while. The actor owns it. Whoever implements it also derives from kv_IBase.
class kv_ITransformer : public kv_IResourceCacher {
 public:
  virtual void SetProperties(const kv_TransformerProperties& properties) = 0;
  virtual void Update(double elapsed) = 0;
  virtual void Transform(kv_Call<> castingEnded = nullptr) = 0;
  virtual void EndTransform() = 0;
  virtual bool IsTransformed() const = 0;
  virtual bool hasOtherModel() const { return false; }  // the owner wears another body than its own
  virtual bool hasOwnSkills() const { return false; }
  virtual double secondsLeft() const { return 0; }  // 0 also before its time begins
  virtual void OnMovedByPortal() = 0;
  virtual void OnMissionEnd() {}

 protected:
  ~kv_ITransformer() = default;
};
