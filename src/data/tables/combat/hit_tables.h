#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"
#include "data/record.h"

namespace pugi {
class xml_node;
}

// What is seen and heard of a blow, and every other effect that is played by a key.

struct kv_EffectMetaType {
  int m_Key = 0;
  int m_Category = VEffectCategoryType::None;
  bool m_UsingRealTimer = false;  // it runs on the real clock, also while the game is slowed down
  std::string m_Resource;         // the file of the sequence effect
  int m_Blending = 1;             // a kv_BlendMode: normal
};

class kv_VcommonEffectTable {
 public:
  enum : int {
    HIT_EFFECT = 100,
    CRITICAL_HIT_EFFECT = 101,
    FADE_IN_EFFECT = 102,
    FADE_OUT_EFFECT = 103,
    TELEPORT_ING = 107,
    TELEPORT_HIDING = 108,
    VEFFECT_RANGE_CIRCLE = 6097,
    VEFFECT_RANGE_BEAM = 6095,
    VEFFECT_RANGE_CONE_85 = 6096,
    VEFFECT_RANGE_CONE_45 = 6012,
  };

  static kv_VcommonEffectTable& INST();
  bool Load(std::string_view path);  // instead of what it holds; of two rows with one key the first stands

  const kv_EffectMetaType* Find(int key) const;
  int FindKey(std::string_view path) const;  // the lowest key whose file has this in its path, or -1
  void ForEach(auto&& use) const {           // by key, until use(effect) gives false
    for (const auto& [key, effect] : m_effects)
      if (!use(effect)) return;
  }

  void DeserializeXMLs(const pugi::xml_node& root);
  bool DeserializeBinarys(std::string_view bytes);  // false if it is cut off; the rows before that stay
  void SerializeXMLs(pugi::xml_node& root) const;
  std::string SerializeBinarys() const;

 private:
  void add(kv_EffectMetaType effect);
  std::map<int, kv_EffectMetaType> m_effects;
};

struct kv_VElementalHitRes {
  VHittingType m_eVeffType = VHittingType::NormalHit;
  int m_nResourceKey = 0;  // of the common effect table
  DepthType m_eDepthType = DepthType::front;
};
struct kv_VElementalHitData {
  VHittingCategory m_eVHittingCategory;
  kv_List<kv_VElementalHitRes, 3> m_vecElementalHitRes;
  static constexpr const char* FILE_NAMES[] = {"HittingCategory", "ElementalRes"};
};
struct kv_VelementalHitInfoType {
  ElementalType m_eElemental;
  kv_List<kv_VElementalHitData, 3> m_vecElementalHitData;
  static constexpr const char* FILE_NAMES[] = {"Key", "HittingData"};
};

// The effects of blows of an element.
class kv_VelementalHitTable {
 public:
  static kv_VelementalHitTable& INST();
  bool Load(std::string_view path);
  const kv_VelementalHitInfoType* Get(int element) const;

 private:
  std::map<int, kv_VelementalHitInfoType> m_elements;
};

// The sound of a HittingType against a DefenceType.
class kv_VhitSoundEffectTable {
 public:
  static kv_VhitSoundEffectTable& INST();
  bool Load(std::string_view path);
  int Find(int defence, int hitting) const;  // 0: no sound

 private:
  std::array<std::array<int, HittingType::MAX>, DefenceType::MAX> m_sounds{};
};
