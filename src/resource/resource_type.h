#pragma once

#include <cstdint>
#include <string_view>

// The kinds of content that are loaded by path. Files and handles hold the numbers.
struct kv_ResourceType {
  enum : std::uint32_t {
    BEGIN = 0,
    BITMAP = 0,
    TEXTURE,
    RAW_TEXTURE,
    MATERIAL,
    MOVIE,
    SOUND,
    MESHANI = 7,
    MODEL,
    UI,
    MAP_COLLISION,
    MATERIALSET = 13,
    EQUIP,
    ICON,
    SEQ_EFF2,
    END
  };
  static constexpr bool IsValid(std::uint32_t type) { return type < END; }
  static std::uint32_t toUint(std::string_view name);  // 0xFFFFFFFF for one that is unknown
  static std::string_view toString(std::uint32_t type);
};

// The label of a core: its type and its place among the cores of that type.
struct kv_ResHandle {
  std::uint32_t ID = 0xFFFFFFFF;

  static constexpr std::uint32_t MakeHandle(std::uint32_t type, std::uint32_t index) {
    return type << 24 | (index & 0xFFFFFF);
  }
  constexpr bool IsValid() const { return ID != 0xFFFFFFFF; }
  constexpr std::uint32_t TYPE() const { return ID >> 24; }
  constexpr std::uint32_t INDEX() const { return ID & 0xFFFFFF; }
  bool operator==(const kv_ResHandle&) const = default;
};
