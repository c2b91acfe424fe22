#pragma once

#include <algorithm>
#include <array>
#include <vector>

// A stretch of an animation that others speak of by its number: the wind-up, the flight, the blow, the recovery. Movers
// carry their entity only during their block, and signals that wait for a contact fire in the block in which it begins.
struct kv_AniTimeBlockData {
  int m_beginMS = 0, m_endMS = 0;  // the end belongs to what follows
  int m_nTotalRepeat = 0;          // how often it plays before the animation goes on: 0 and 1 once, -1 until PlayNext
  bool m_bPostStop = false;        // then the clock waits in its last millisecond, until PlayNext
  bool operator==(const kv_AniTimeBlockData&) const = default;
};

// The clock of a playing animation. It stands at whole milliseconds from 0 to the animation's length, and passes each
// exactly once a round: whoever does something at a moment of the animation asks Passing() what the coming update will
// pass, and so misses none at any speed. What is left over of a millisecond counts for the next update.
class kv_AniTimeController {
 public:
  static constexpr int NO_BLOCK = -1;

  void Initialize(int totalMs) { m_at = {}, m_blocks.clear(), m_total = std::max(totalMs, 0); }  // keeps its speed
  void Reset() { m_at = {}; }

  int AccTick() const { return m_at.tick; }
  int TotalTick() const { return m_total; }
  void SetCurTick(int ms);

  // From the end on to the start; else it stays at the end.
  bool IsRepeat() const { return m_isRepeat; }
  void setIsRepeat(bool repeat) { m_isRepeat = repeat; }
  int Repeated() const { return m_at.repeated; }  // rounds that are over
  void setRepeated(int count) { m_at.repeated = count; }
  double TimeScale() const { return m_timeScale; }  // 2 is twice as fast; from 0 down it stands still
  void setTimeScale(double scale) { m_timeScale = scale; }

  // Moves on and gives the seconds that this took: all of them while the animation plays or waits, less in the update
  // in which it ends, and then 0.
  double Update(double elapsedSeconds);

  // The stretches that Update() of the same time would pass, in order, each without its end.
  struct Stretch {
    int begin, end;
    bool has(int ms) const { return ms >= begin && ms < end; }
    bool operator==(const Stretch&) const = default;
  };
  class Stretches {
   public:
    const Stretch* begin() const { return m_all.data(); }
    const Stretch* end() const { return m_all.data() + m_count; }
    void add(Stretch stretch);

   private:
    std::array<Stretch, 8> m_all;  // more rounds than that in one update are not told
    std::size_t m_count = 0;
  };
  Stretches Passing(double elapsedSeconds) const;

  // One that lies outside of the animation is never entered, but keeps its number.
  void AddTimeBlock(const kv_AniTimeBlockData& block) { m_blocks.push_back(block); }
  // False when there is no such block. The clock stays where it is.
  bool RemoveBlock(int index);  // those after it move down
  bool ChangeBlock(int index, const kv_AniTimeBlockData& block);
  int GetTimeBlockCount() const { return int(m_blocks.size()); }
  const kv_AniTimeBlockData* GetTimeBlockData(int index) const {
    return has(index) ? &m_blocks[std::size_t(index)] : nullptr;
  }
  int GetAniBlockIndex() const { return blockAt(m_at.tick); }  // the first one that the clock is in, or NO_BLOCK

  void MoveToBlock(int index);    // to its start
  void ReleaseRepeat(int index);  // the round that it plays is its last, and it does not wait
  // Leaves the present block: at once for its end, or as after ReleaseRepeat(). Outside of blocks nothing happens.
  void PlayNext(bool atOnce);

 private:
  struct Position {
    int tick = 0;
    double fraction = 0;      // of a millisecond, not yet played
    int repeated = 0;         // rounds of the animation
    int blockRounds = 0;      // of the present block that are over
    int released = NO_BLOCK;  // goes on after its round, whatever it says
  };
  double play(Position& at, double elapsedSeconds, Stretches& passed) const;
  int playBlock(Position& at, int block, int left, Stretches& passed) const;
  int nextBegin(int tick) const;
  int blockAt(int tick) const;
  int endOf(int block) const { return std::min(m_blocks[std::size_t(block)].m_endMS, m_total); }
  bool has(int index) const { return index >= 0 && index < GetTimeBlockCount(); }

  std::vector<kv_AniTimeBlockData> m_blocks;
  Position m_at;
  int m_total = 0;
  double m_timeScale = 1;
  bool m_isRepeat = false;
};
