#pragma once

// Who asks in advance for the resources that it will need, so that nothing has to load once it is there.
class kv_IResourceCacher {
 public:
  virtual void RegistCaching() = 0;

 protected:
  ~kv_IResourceCacher() = default;
};
