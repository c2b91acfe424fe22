#pragma once

#include "rules/stats/stat_dictionary.h"
#include "ui/controls/entity_renderer.h"

// A character on the page of experience: its level and bars as they are shown. They begin where they stood before the
// reward, and rise from there.
struct RewardExpProgress {
  int nLevelCur = 0, nLevelMax = 0;
  std::int64_t nExpCur = 0, nExpMax = 0;  // within the level, and all that it takes
  int nClassLvCur = 0, nClassLvMax = 0;
  std::int64_t nClassExpCur = 0, nClassExpMax = 0;  // only the player has any
  int nLevelOld = 0, nClassLvOld = 0;               // where it began
  int nHpUp = 0, nAtkUp = 0, nDefUp = 0;            // since then
  double tmLevelUp = 0, tmClassUp = 0;              // how long the flashes on the bars last
};

struct RewardExpCharInfo : RewardExpProgress {
  struct Rise {
    bool level = false, classLevel = false;
  };

  void Clear() { static_cast<RewardExpProgress&>(*this) = {}; }
  void Init();                                            // also lets go of the character and its model
  void Init(std::uint32_t uid, kv_Ref<IUIEntity> model);  // takes a new one, as it is now

  void begin();  // from before the reward
  Rise share(std::int64_t exp, std::int64_t classExp);
  void compareStats();  // with those of the old levels

  kv_Ref<kv_UIEntityRenderer> etiRenderer;
  std::uint32_t uidChar = 0;  // 0: nobody
  kv_StatDictionary ExpStat;

 private:
  bool isPlayer() const;
  void beginPlayer();
  void beginFellow();
  void completeHighestLevel();
};
