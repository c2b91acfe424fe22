#pragma once

struct kv_ItemBaseInfoType;
struct kv_PropInfoType;

// A decoration is an item in the bag and a prop in the town. 0 when there is no such side.
int kv_PropOfItem(const kv_ItemBaseInfoType& item);
int kv_ItemOfProp(const kv_PropInfoType& prop);
