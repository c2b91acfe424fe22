#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>

#include "data/tables/client/sound_ducking_table.h"
#include "objects/ref.h"

// Ducking lowers some sounds for a while, so that another stands out: they fall, stay down, and come back, by the
// seconds of the game clock. A sound that fades is left to its fade.

// The ducking that runs, and how far it has got.
class kv_DuckingCourse {
 public:
  enum Phase { STATE_ATTENUATION, STATE_DURATION, STATE_RETURN };

  explicit kv_DuckingCourse(kv_SoundDuckingInfoType info) : m_info(std::move(info)) {}
  bool Update(double elapsed);  // false when it is over. What is left of the time at the end of a phase is lost.

  Phase phase() const { return m_phase; }
  double phaseLength() const;
  double depth() const;  // 0 at both ends, 1 while it is held
  double volume() const { return m_info.m_fVolume; }

 private:
  kv_SoundDuckingInfoType m_info;
  Phase m_phase = STATE_ATTENUATION;
  double m_time = 0;
};

// Lowers all sounds of one of the manager's categories but one, also those that start meanwhile.
class kv_SoundCategoryDuckingManager final : public kv_IBase {
 public:
  explicit kv_SoundCategoryDuckingManager(int category) : m_category(category) {}
  void dispose() override;

  void Initialize() { Reset(); }
  void Update(double elapsed);
  // In place of a ducking that runs. The volume is the share that is taken away.
  void SetDuckingInfo(double attenuationTime = 0, double volume = 1, double duration = 0, double returnTime = 0);
  bool IsDucking() const { return m_course.has_value(); }
  bool Holds(int activeId) const { return activeId != m_excluded && m_volumes.contains(activeId); }

  void SetActiveId(int activeId);  // the sound that is spared, unless the one named before still plays
  void Init() { m_excluded = -1; }
  void Reset();  // sets no volume back
  void RecordAnew(int activeId);

 private:
  void apply(double depth);
  void end();

  const int m_category;
  std::optional<kv_DuckingCourse> m_course;
  int m_excluded = -1;
  std::map<int, double> m_volumes;  // before the ducking, by active id
};

// Lowers the music and the two ambiences by a row of the ducking table, whose volume is the share that remains. It owns
// and updates the duckers of effects and voices.
class kv_SoundDuckingManager final : public kv_IBase {
 public:
  // The three come and go together.
  static inline kv_SoundDuckingManager* INST = nullptr;
  static inline kv_SoundCategoryDuckingManager *INST_SE = nullptr, *INST_VOICE = nullptr;

  kv_SoundDuckingManager();
  void dispose() override;

  void Initialize() { Reset(); }
  void Update(double elapsed);
  void SetDuckingInfo(std::uint32_t cid);  // in place of a ducking that runs; without a row it only ends that
  void Reset();                            // forgets all duckings, and sets no volume back

  void SetBGM(int activeId) { fill(m_slots[MUSIC], activeId); }
  void SetAmbience(int activeId) { fill(m_slots[AMBIENCE], activeId); }
  void SetAmbienceBase(int activeId) { fill(m_slots[BASE], activeId); }
  void InitBGM() { m_slots[MUSIC] = {}; }
  void InitAmbience() { m_slots[AMBIENCE] = {}; }
  void InitAmbienceBase() { m_slots[BASE] = {}; }

  void RecordAnew(int activeId);  // the sound has started, or rests at another volume now

 private:
  enum { MUSIC, AMBIENCE, BASE, SLOTS };
  struct DuckingParameter {
    int activeId = -1;
    double startVolume = 0;  // 0: it takes no part
    double duckingVolume = 0;
    double lastSet = 0, accumulator = 0;
  };

  ~kv_SoundDuckingManager() override;
  void forgetInstances() const;
  void updateCategories(double elapsed);
  void fill(DuckingParameter& slot, int activeId);
  void record(DuckingParameter& slot, double volume) const;
  void step(DuckingParameter& slot, double share) const;
  void set(DuckingParameter& slot, double volume) const;
  void end();

  kv_Ref<kv_SoundCategoryDuckingManager> m_effects, m_voices;
  std::optional<kv_DuckingCourse> m_course;
  std::array<DuckingParameter, SLOTS> m_slots;
};
