/*
 * Advances the clock of an animation through its time blocks, whole milliseconds at a time.
 * Update() and Passing() share play(), one on the real position and the other on a copy, so both
 * pass the same stretches for the same time. play() alternates between the gaps and playBlock(),
 * which decides at a block's end whether to repeat, wait or go on. The calls that steer blocks
 * only change the position, and the next update acts on it.
 */
#include "model/animation_clock.h"

namespace {
constexpr int LONGEST_UPDATE = 60'000;  // ms; what is longer was a halt of the program
}

void kv_AniTimeController::Stretches::add(Stretch stretch) {
  if (stretch.begin == stretch.end) return;
  // Joins neighbours, so 0 to 10 and 10 to 25 become 0 to 25; a jump back starts a new stretch.
  if (m_count > 0 && m_all[m_count - 1].end == stretch.begin) m_all[m_count - 1].end = stretch.end;
  else if (m_count < m_all.size()) m_all[m_count++] = stretch;
}

double kv_AniTimeController::Update(double elapsedSeconds) {
  Stretches passed;
  return play(m_at, elapsedSeconds, passed);
}

kv_AniTimeController::Stretches kv_AniTimeController::Passing(double elapsedSeconds) const {
  Stretches passed;
  Position at = m_at;
  play(at, elapsedSeconds, passed);
  return passed;
}

double kv_AniTimeController::play(Position& at, double elapsedSeconds, Stretches& passed) const {
  if (at.tick == m_total && !m_isRepeat) return 0;
  const double exact = at.fraction + elapsedSeconds * m_timeScale * 1000;
  if (!(exact > 0)) return elapsedSeconds;
  const int step = int(std::min<double>(exact + 1e-6, LONGEST_UPDATE));  // 0.029 s are 29 ms, not 28.999…
  // The tiny addition above can lift the step over the exact value, and a capped update leaves far
  // more than a millisecond; both are cut off here.
  at.fraction = std::clamp(exact - step, 0.0, 1.0);

  // Without a length no step would get anywhere, and a repeating animation would loop here
  // forever.
  for (int left = step; left > 0 && m_total > 0;) {
    if (at.tick == m_total) {
      // With 10 ms to go and a step of 30, 20 are left, which gives 0.01 s at normal speed.
      if (!m_isRepeat) return (step - left) / (m_timeScale * 1000);
      at.tick = 0;
      ++at.repeated;
    }
    if (const int block = blockAt(at.tick); block != NO_BLOCK) {
      left = playBlock(at, block, left, passed);
    } else {
      const int end = std::min(at.tick + left, nextBegin(at.tick));
      passed.add({at.tick, end});
      left -= end - at.tick;
      at.tick = end;
    }
  }
  return elapsedSeconds;
}

// Up to the end of the block at most. Gives the milliseconds that are left.
int kv_AniTimeController::playBlock(Position& at, int index, int left, Stretches& passed) const {
  const kv_AniTimeBlockData& block = m_blocks[std::size_t(index)];
  const int begin = at.tick, end = endOf(index);
  at.tick = std::min(begin + left, end);
  if (at.tick < end) {
    passed.add({begin, at.tick});
    return 0;
  }
  const bool isReleased = at.released == index;
  // The round that ends now is not counted yet: with a total of 3 the block jumps back at 0 and 1
  // rounds and goes on at 2.
  if (!isReleased && (block.m_nTotalRepeat < 0 || at.blockRounds + 1 < block.m_nTotalRepeat)) {
    ++at.blockRounds;
    at.tick = std::max(block.m_beginMS, 0);
  } else if (!isReleased && block.m_bPostStop) {
    // The last millisecond is held back and not reported, so that it passes just once, after the
    // release. The rest of the update is dropped.
    at.tick = end - 1;
    passed.add({begin, at.tick});
    return 0;
  } else {
    at.blockRounds = 0;
    if (isReleased) at.released = NO_BLOCK;
  }
  passed.add({begin, end});
  return left - (end - begin);
}

int kv_AniTimeController::blockAt(int tick) const {
  for (int i = 0; i < GetTimeBlockCount(); ++i)
    if (tick >= m_blocks[std::size_t(i)].m_beginMS && tick < endOf(i)) return i;
  return NO_BLOCK;
}

int kv_AniTimeController::nextBegin(int tick) const {
  int next = m_total;
  for (const auto& block : m_blocks)
    if (block.m_beginMS > tick) next = std::min(next, block.m_beginMS);
  return next;
}

void kv_AniTimeController::SetCurTick(int ms) {
  const int repeated = m_at.repeated;
  // Also forgets the fraction, the rounds of the block and a release.
  m_at = {.tick = std::clamp(ms, 0, m_total), .repeated = repeated};
}

bool kv_AniTimeController::RemoveBlock(int index) {
  if (!has(index)) return false;
  if (index == GetAniBlockIndex()) m_at.blockRounds = 0;
  // The release is kept by number, so it moves down with its block: 3 becomes 2 when block 1 goes.
  if (m_at.released >= index) m_at.released = m_at.released == index ? NO_BLOCK : m_at.released - 1;
  m_blocks.erase(m_blocks.begin() + index);
  return true;
}

bool kv_AniTimeController::ChangeBlock(int index, const kv_AniTimeBlockData& block) {
  if (!has(index)) return false;
  if (index == GetAniBlockIndex()) m_at.blockRounds = 0;
  m_blocks[std::size_t(index)] = block;
  return true;
}

void kv_AniTimeController::MoveToBlock(int index) {
  if (has(index)) SetCurTick(m_blocks[std::size_t(index)].m_beginMS);
}

void kv_AniTimeController::ReleaseRepeat(int index) {
  if (has(index)) m_at.released = index;
}

void kv_AniTimeController::PlayNext(bool atOnce) {
  const int block = GetAniBlockIndex();
  if (block == NO_BLOCK) return;
  // The milliseconds jumped over are never reported by Passing().
  if (atOnce) SetCurTick(endOf(block));
  else ReleaseRepeat(block);
}
