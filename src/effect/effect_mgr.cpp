/*
 * Starts, advances, draws and ends effects. A play passes admits(), borrows an instance from the
 * cache if it has a file, and goes through enter(), which records the effect by id in m_live and
 * by depth in a list of its owner's buffer. Update() walks a copy of these lists and Render()
 * draws from them; Stop() removes both entries, gives the loan back and runs the leaving callback.
 * Owner and buffer point at each other until releaseIfEmpty() finds the lists empty. Leaving
 * callbacks may come back into these methods, so the bookkeeping is done before they run.
 */
#include "effect/effect_mgr.h"

#include <algorithm>
#include <ranges>

#include "base/align_type.h"
#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "data/tables/combat/hit_tables.h"
#include "effect/effect_owner.h"
#include "effect/effectable.h"
#include "engine/core_engine.h"
#include "render/context3d_manager.h"
#include "render/render_stacks.h"

class kv_EffectMgr::ScreenOwner final : public kv_EffectOwner {};

// The path is a view of the caller's or the table row's text, so a Sequence must not outlive the
// call that plays it.
struct kv_EffectMgr::Sequence {
  std::string_view path;
  kv_EffectPlay how;
  bool realTimer = false;
};

namespace {

constexpr int MORE_PROGRAMMABLE = 128;
constexpr std::size_t USUAL_MOST_AT_ONCE = 8;  // on one owner, at one depth

using Ids = std::vector<int, kv_Blocks::Allocator<int>>;

bool isDepth(int depthType) { return depthType >= DepthType::none && depthType <= DepthType::top; }

// The first id is 129. After 2147483646 the remainder is 0 and the next id is 1, so the sum cannot
// overflow and no id equals 0 or REFUSED.
int nextEffectId() {
  static int last = 128;
  return last = last % 2147483646 + 1;
}

// Empty, which no play takes, for a key that has no row.
std::string_view pathOf(const kv_EffectMetaType* row) { return row ? row->m_Resource : std::string_view(); }

// A width of 1000 gives an x of 500 with the CENTER bit, 1000 with RIGHT and 0 with neither;
// MIDDLE and BOTTOM do the same for the height.
kv_Point offsetOnScreen(int align) {
  const kv_Rectangle screen = kv_EngineINST ? kv_EngineINST->GetViewPort() : kv_Rectangle();
  const auto share = [align](int half, int whole) { return (align & half ? 0.5 : 0) + (align & whole ? 1 : 0); };
  return {screen.width * share(kv_EAlignType::CENTER, kv_EAlignType::RIGHT),
          screen.height * share(kv_EAlignType::MIDDLE, kv_EAlignType::BOTTOM)};
}

}  // namespace

kv_EffectMgr::kv_EffectMgr() : m_previousRealTick(qd_TimeHelper::GetRealTickCount()) {
  INST = this;
  for (Buffer& buffer : m_buffers)
    for (Effects& list : buffer.lists) list.reserve(USUAL_MOST_AT_ONCE);
}

kv_EffectMgr::~kv_EffectMgr() {
  // This sets the owners' m_buffer back to NO_BUFFER. m_screen is destroyed after this body and
  // other owners perhaps later still; a stale index would send them to StopOwner().
  forgetAll();
  if (INST == this) INST = nullptr;
}

void kv_EffectMgr::dispose() {
  kv_IBase::dispose();
  forgetAll();
}

// Disposes without Leave(), so the callbacks are dropped uncalled. The lists are emptied first, or
// releaseIfEmpty() would not free the buffers.
void kv_EffectMgr::forgetAll() {
  for (Buffer& buffer : m_buffers) {
    buffer.lists = {};
    releaseIfEmpty(buffer);
  }
  m_cache.clear();
  for (const Live& live : std::exchange(m_live, {})) live.effect->dispose();
}

void kv_EffectMgr::DestoryForce() {
  clearEntityEffects();
  StopAll();
  m_cache.clear();
}

std::uint32_t kv_EffectMgr::NextOwnerKey() {
  static std::uint32_t last = 128;
  return last = (last + 1) % 0xFFFFFFFF;
}

// Gives 32, 64 or 128; another value leaves the limit alone. Effects beyond a lowered limit play
// on, since it is tested at admission.
void kv_EffectMgr::ChangeOption(int quality) {
  if (quality >= 0 && quality <= 2) MAX_EFFECT = 32 << quality;
}

// --- Playing ---

int kv_EffectMgr::PlayFromPath(kv_EffectOwner* owner, std::string_view path, int depthType, kv_EffectPlay how) {
  return playOnOwner(owner, depthType, {path, std::move(how)});
}

int kv_EffectMgr::PlayFromKey(kv_EffectOwner* owner, int key, int depthType, kv_EffectPlay how) {
  const kv_EffectMetaType* row = kv_VcommonEffectTable::INST().Find(key);
  return playOnOwner(owner, depthType, {pathOf(row), std::move(how), row && row->m_UsingRealTimer});
}

// There is no leaving callback to run on a refusal. With MAX_EFFECT at 192, this kind is admitted
// while fewer than 320 effects are live.
int kv_EffectMgr::PlayProgramable(kv_EffectOwner* owner, int depthType, bool realTimer, kv_Call<double> updater,
                                  kv_Call<kv_IRenderer&, kv_EffectArgs&> renderer, int durationMs) {
  if (!admits(owner, depthType, MAX_EFFECT + MORE_PROGRAMMABLE)) return REFUSED;
  const auto effect = kv_Make<kv_ProgramableEffect>(nextEffectId(), owner, realTimer);
  effect->Reset(std::move(updater), std::move(renderer), durationMs);
  return enter(*owner, depthType, effect, {});
}

int kv_EffectMgr::PlayScreenFromPath(std::string_view path, int depthType, int align, kv_EffectPlay how) {
  if (!m_screen) m_screen = std::make_unique<ScreenOwner>();
  auto loan = admits(m_screen.get(), depthType, MAX_EFFECT) ? m_cache.borrow(path) : kv_EffectCache::Loan();
  if (!loan.instance) return qd_EventHelper::Run(how.leaving), REFUSED;
  const kv_Point offset = offsetOnScreen(align);
  kv_Matrix3D placed = how.matrix ? *how.matrix : kv_Matrix3D();
  placed.appendTranslation(offset.x, offset.y);
  // A pointer to a local will do, because the constructor of kv_SeqEff copies the matrix before
  // play() returns.
  how.matrix = &placed;
  return play(*m_screen, depthType, {path, std::move(how)}, std::move(loan));
}

int kv_EffectMgr::PlayScreenFromKey(int key, int depthType, int align, kv_EffectPlay how) {
  return PlayScreenFromPath(pathOf(kv_VcommonEffectTable::INST().Find(key)), depthType, align, std::move(how));
}

bool kv_EffectMgr::admits(const kv_EffectOwner* owner, int depthType, int limit) const {
  return !IsGone() && owner && owner->acceptsEffects() && isDepth(depthType) && Length() < limit;
}

int kv_EffectMgr::playOnOwner(kv_EffectOwner* owner, int depthType, Sequence sequence) {
  auto loan = admits(owner, depthType, MAX_EFFECT) ? m_cache.borrow(sequence.path) : kv_EffectCache::Loan();
  if (loan.instance) return play(*owner, depthType, std::move(sequence), std::move(loan));
  qd_EventHelper::DispatchEvent(0, std::move(sequence.how.leaving));
  return REFUSED;
}

int kv_EffectMgr::play(kv_EffectOwner& owner, int depthType, Sequence sequence, kv_EffectCache::Loan loan) {
  const auto effect = kv_Make<kv_SeqEff>(nextEffectId(), &owner, loan.instance, std::move(sequence.how));
  effect->setUsingRealTimer(sequence.realTimer);
  return enter(owner, depthType, effect, std::move(loan));
}

int kv_EffectMgr::enter(kv_EffectOwner& owner, int depthType, const kv_Ref<kv_IEffectable>& effect,
                        kv_EffectCache::Loan loan) {
  Buffer* buffer = effect->Enter() ? takeBuffer(owner) : nullptr;
  Effects* list = buffer ? &buffer->lists[std::size_t(depthType)] : nullptr;
  // Even a refused effect is entered, with a null list, so that Stop() finds it, returns its loan
  // and runs its callback. The list pointer stays good because the buffers and their lists are
  // arrays inside the manager.
  m_live.push_back({effect->ID(), effect, list, std::move(loan)});
  if (!list) return Stop(effect->ID()), REFUSED;
  list->push_back(effect);
  buffer->isUnsorted[std::size_t(depthType)] = list->size() > 1;
  return effect->ID();
}

// Links owner and buffer in both directions. If all MAX_OWNER buffers are taken it gives null, and
// enter() refuses the play.
kv_EffectMgr::Buffer* kv_EffectMgr::takeBuffer(kv_EffectOwner& owner) {
  if (IsHasOwner(&owner)) return &m_buffers[std::size_t(owner.m_buffer)];
  const auto free = std::ranges::find(m_buffers, nullptr, &Buffer::owner);
  if (free == m_buffers.end()) return nullptr;
  free->owner = &owner;
  owner.m_buffer = int(free - m_buffers.begin());
  return &*free;
}

// --- Stopping. A callback runs only when nothing of its effect is left, and nothing is being walked. ---

void kv_EffectMgr::Stop(int id) {
  const auto found = std::ranges::find(m_live, id, &Live::id);
  if (found == m_live.end()) return;
  // Moved out and erased first: Leave() may play, which can reallocate m_live, or stop this same
  // id, which then finds nothing.
  const Live live = std::move(*found);
  m_live.erase(found);
  if (live.list) std::erase(*live.list, live.effect);
  kv_EffectCache::giveBack(live.loan);
  // Comes before dispose(), which would drop the callback, and after the loan is back, in case the
  // callback plays the same file. An emptied buffer is left for the next Update() or Render() to
  // release.
  live.effect->Leave();
  live.effect->dispose();
}

void kv_EffectMgr::StopOwner(kv_EffectOwner* owner) {
  if (!IsHasOwner(owner)) return;
  Buffer& buffer = m_buffers[std::size_t(owner->m_buffer)];
  Ids ids;
  for (Effects& list : buffer.lists | std::views::reverse) {
    for (const auto& effect : list) ids.push_back(effect->ID());
    list.clear();
  }
  // Lists and buffer are free before the first callback. If a callback plays on this owner, the
  // new effect is not among ids and stays. If another owner takes the buffer, the erase in Stop()
  // looks for the stopped effect and leaves the newcomers alone.
  releaseIfEmpty(buffer);
  for (const int id : ids) Stop(id);
}

void kv_EffectMgr::StopAll() {
  Ids ids;
  for (const Live& live : m_live) ids.push_back(live.id);
  for (; !ids.empty(); ids.pop_back()) Stop(ids.back());
}

void kv_EffectMgr::releaseIfEmpty(Buffer& buffer) {
  if (!buffer.owner || !std::ranges::all_of(buffer.lists, [](const Effects& list) { return list.empty(); })) return;
  std::exchange(buffer.owner, nullptr)->m_buffer = kv_EffectOwner::NO_BUFFER;
}

bool kv_EffectMgr::IsExist(int id) const { return std::ranges::find(m_live, id, &Live::id) != m_live.end(); }

bool kv_EffectMgr::IsHasOwner(const kv_EffectOwner* owner) const {
  return owner && owner->m_buffer != kv_EffectOwner::NO_BUFFER;
}

bool kv_EffectMgr::IsHasDepthType(const kv_EffectOwner* owner, int depthType) const {
  return IsHasOwner(owner) && isDepth(depthType) &&
         !m_buffers[std::size_t(owner->m_buffer)].lists[std::size_t(depthType)].empty();
}

// --- The frame ---

void kv_EffectMgr::Update(double elapsed) {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  const double realElapsed = double(now - std::exchange(m_previousRealTick, now)) / 1000;

  Effects effects = std::move(m_walking);  // a copy, since updaters play and stop too
  for (const Buffer& buffer : m_buffers)
    if (buffer.owner)
      for (const Effects& list : buffer.lists) effects.insert(effects.end(), list.rbegin(), list.rend());
  // An updater may have stopped a later effect of the copy, which is disposed by then and skipped.
  // One that is started here gets its first update in the next frame.
  for (const auto& effect : effects)
    if (!effect->IsGone()) effect->Update(effect->UsingRealTimer() ? realElapsed : elapsed);

  std::erase_if(effects, [](const auto& effect) { return effect->IsGone() || !effect->IsEnd(); });
  // The effects left here came from a list and are not gone, so they are still in m_live and the
  // search cannot miss. They leave their lists, and empty buffers their owners, before the first
  // callback.
  for (const auto& ended : effects) std::erase(*std::ranges::find(m_live, ended->ID(), &Live::id)->list, ended);
  for (Buffer& buffer : m_buffers) releaseIfEmpty(buffer);
  // Taken from the back, the reversed lists give their effects in list order, with the higher
  // depths of an owner first, as in StopOwner().
  for (; !effects.empty(); effects.pop_back()) Stop(effects.back()->ID());
  m_walking = std::move(effects);
}

void kv_EffectMgr::Render(kv_IRenderer& renderer, kv_EffectOwner* owner, int depthType) {
  if (!m_visible || !IsHasOwner(owner) || !isDepth(depthType)) return;
  Buffer& buffer = m_buffers[std::size_t(owner->m_buffer)];
  Effects& list = buffer.lists[std::size_t(depthType)];
  if (list.empty()) return releaseIfEmpty(buffer);
  // Higher priorities come first, then lower ids: a sequence 7 at 0, a programmable 5 at -1 and an
  // owner-changing 6 at -1000 are drawn as 7, 5, 6.
  if (std::exchange(buffer.isUnsorted[std::size_t(depthType)], false))
    std::ranges::sort(list, {}, [](const auto& effect) { return std::pair(-effect->Priority(), effect->ID()); });

  kv_EffectArgs& args = owner->GetArgs(depthType);
  for (std::size_t i = 0; i < list.size() && buffer.owner == owner;) {  // a drawing function may stop effects
    const kv_Ref<kv_IEffectable> effect = list[i];
    effect->Render(renderer, args);
    // With A, B and C listed, an A that stops itself leaves B at index 0, so i stays and B is
    // next. If the owner is stopped as a whole, the buffer loses its owner and the loop ends
    // before args is used again.
    if (i < list.size() && list[i] == effect) ++i;
  }
  releaseIfEmpty(buffer);
}

void kv_EffectMgr::RenderScreen(kv_IRenderer& renderer, int depthType) {
  if (!IsHasOwner(m_screen.get())) return;
  const kv_PushedProgram program(kv_Shader2DType::BASIC);
  const kv_Pushed pushed;
  Render(renderer, m_screen.get(), depthType);
}
