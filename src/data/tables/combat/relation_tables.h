#pragma once

#include <array>
#include <map>
#include <string_view>

#include "data/enums/character_types.h"
#include "data/enums/game_words.h"

// Fixed relations between two kinds of things, which fights look up all the time. Each table is complete before its
// file is read and takes over what the file names. Load() says whether there was a file; without one the log does too.

// The percentage of a blow that one element leaves against another. Only a whole table makes sense: until there is one
// all blows are whole, and then pairs that it does not name are 0.
class kv_ElementalTable {
 public:
  static kv_ElementalTable& INST();
  bool Load(std::string_view path);

  int Find(int attacker, int defender) const;  // 100 for what is no ElementalType

 private:
  using Percents = std::array<std::array<int, ElementalType::MAX>, ElementalType::MAX>;
  Percents m_percents{};
  bool m_hasRows = false;
};

struct kv_SynastryInfoType {
  int m_nValue = 0;
  int m_nDescriptTID = 0;  // its text has a place for the value
};

// The percentage of a blow of an AttackType against a RaceType.
class kv_SynastryTable {
 public:
  static kv_SynastryTable& INST();
  bool Load(std::string_view path);

  int Find(int attack, int race) const;                           // 100 for a pair without a value
  const kv_SynastryInfoType* FindSynastryType(int attack) const;  // as its last row says; null for no AttackType

 private:
  struct Attack {
    kv_SynastryInfoType info;
    std::map<int, int> percents;
  };
  std::array<Attack, AttackType::MAX> m_attacks;
};

struct kv_TargetingInfoType {
  int m_eAllyType = AllianceType::None;
  int m_eRelationType = AllyRelationType::None;
  bool m_bTarget = false;  // the first may attack the second
};

class kv_AllianceTable {
 public:
  static kv_AllianceTable& INST();
  bool Load(std::string_view path);

  const kv_TargetingInfoType* Find(int ally, int other) const;  // null for what is no AllianceType

 private:
  std::array<std::array<kv_TargetingInfoType, AllianceType::MAX>, AllianceType::MAX> m_cells;
};

// How an actor comes from one StateType into another.
class kv_StateTable {
 public:
  static kv_StateTable& INST();
  bool Load(std::string_view path);

  int Find(int from, int to) const;  // a StateTransType, -1 for what is no StateType

 private:
  std::array<std::array<int, StateType::MAX>, StateType::MAX> m_cells{};
};

struct kv_CounterRoleType {
  int m_CounterRole = TargetRoleType::None;
  int m_CounterOption = TargetChangeType::None;
  int m_Target2nd = TargetChangeType::None;
};

// Whom an attacker of a TargetRoleType seeks.
class kv_TargetingRoleTable {
 public:
  static kv_TargetingRoleTable& INST();
  bool Load(std::string_view path);

  const kv_CounterRoleType* FindRoleType(int attacker) const;

 private:
  std::array<kv_CounterRoleType, TargetRoleType::MAX> m_roles;
};

struct kv_CounterElementalType {
  int m_CounterElemental = ElementalType::None;
  int m_CounterOption = TargetChangeType::None;
  int m_Target2nd = TargetChangeType::None;
};

// Whom an attacker of an ElementalType seeks.
class kv_TargetingElementalTable {
 public:
  static kv_TargetingElementalTable& INST();
  bool Load(std::string_view path);

  const kv_CounterElementalType* FindElementalType(int attacker) const;

 private:
  std::array<kv_CounterElementalType, ElementalType::MAX> m_elements;
};
