#pragma once

#include <string_view>

struct kv_FellowNPCInfoType;
struct kv_ItemBaseInfoType;
class kv_ItemBase;

// What screens set on an item icon by its custom id. The control knows the player's data, so its class, kv_ItemIcon,
// lives in a higher room. Null empties it.
class kv_IItemIcon {
 public:
  virtual void Set_ItemType(const kv_ItemBaseInfoType* itemInfo, int itemStack) = 0;
  virtual void Set_ItemBase(const kv_ItemBase* itemBase) = 0;
  virtual void Set_FellowInfo(const kv_FellowNPCInfoType* fellowInfo, int fellowLevel = 0) = 0;
  virtual void setCategory(std::string_view category) = 0;
  virtual void setIndex(int index) = 0;

 protected:
  ~kv_IItemIcon() = default;
};
