#pragma once

#include <optional>

// More room for premium currency. The player's two storages grow by levels of their own; none after the last one.
struct StorageRoom {
  int price = 0, slots = 0;  // how many more it takes
};
std::optional<StorageRoom> nextFellowRoom(int storageLevel);
std::optional<StorageRoom> nextWarehouseRoom(int storageLevel);
