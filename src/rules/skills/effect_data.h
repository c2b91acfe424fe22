#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

struct kv_SkillEffectGroupInfoType;
struct kv_SkillEffectInfoType;
struct kv_StateEffectGroupInfoType;
struct kv_StateEffectInfoType;

// The row of an effect, joined with that of its group, its parameters read once. These are small values: whoever may
// outlive the manager that made them keeps a copy.
class vs_SEffectData {
 public:
  static constexpr std::size_t SLOTS = 4;

  struct Slot {
    int type = 0;      // a SkillFunctionType; None in a slot that is not used
    double value = 0;  // the id for MONSTER and TOTEM, a SkillStateCategoryType for STATE_CATEGORY
  };

  // False for a name that nobody knows, and for a slot that there is not.
  static bool SetParam(vs_SEffectData& data, std::size_t index, int type, std::string_view value);

  int EffectCID() const { return m_cid; }
  std::span<const Slot, SLOTS> slots() const { return m_slots; }
  bool has(int type) const { return find(type) != nullptr; }
  double value(int type) const;  // of the first slot of that type, else 0

 protected:
  explicit vs_SEffectData(int cid) : m_cid(cid) {}

 private:
  const Slot* find(int type) const;

  int m_cid;
  std::array<Slot, SLOTS> m_slots;
};

class vs_SkillEffectData : public vs_SEffectData {
 public:
  vs_SkillEffectData(const kv_SkillEffectGroupInfoType& group, const kv_SkillEffectInfoType& row);

  const kv_SkillEffectGroupInfoType& GetGroupInfo() const { return *m_group; }
  const kv_SkillEffectInfoType& GetEffectInfo() const { return *m_row; }

 private:
  const kv_SkillEffectGroupInfoType* m_group;
  const kv_SkillEffectInfoType* m_row;
};

class vs_StateEffectData : public vs_SEffectData {
 public:
  vs_StateEffectData(const kv_StateEffectGroupInfoType& group, const kv_StateEffectInfoType& row);

  bool SettingAttribute(int duration, int interval);  // false for a negative duration or level

  const kv_StateEffectGroupInfoType& GetGroupInfo() const { return *m_group; }
  const kv_StateEffectInfoType& GetEffectInfo() const { return *m_row; }
  std::uint32_t Level() const;  // how often it is stacked

  std::uint32_t GetDuration() const { return m_duration; }  // s
  int GetInterval() const { return m_interval; }            // s; no ticks unless above 0
  std::int64_t durationMs() const { return std::int64_t(m_duration) * 1000; }
  std::int64_t intervalMs() const { return std::int64_t(m_interval) * 1000; }

 private:
  const kv_StateEffectGroupInfoType* m_group;
  const kv_StateEffectInfoType* m_row;
  std::uint32_t m_duration = 0;
  int m_interval = 0;
};
