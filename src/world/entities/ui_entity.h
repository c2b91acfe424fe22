#pragma once

#include "render/renderable.h"

// An entity that a control shows and updates, in place of a map. Its boxes are in its own drawing space, null for none.
class IUIEntity : public kv_IRenderable {
 public:
  virtual int CID() const = 0;
  virtual int EType() const = 0;
  virtual const kv_Rectangle* PickAABB() const = 0;
  virtual const kv_Rectangle* ViewAABB() const = 0;
  virtual void Update(double elapsed) = 0;

 protected:
  ~IUIEntity() = default;
};
