/*
 * Keeps a control's sounds in a table and starts them by trigger, by name or when an animation
 * ends. Those ways meet in play, which starts the sound at once or queues a delayed event that
 * holds the record. Effects are stopped by the id kept in their record; music goes through one
 * shared player, and `played` tells which record asked for it last. AddSoundInfo keeps the names
 * in the table distinct.
 */
#include "ui/animation/ui_sound_player.h"

#include <algorithm>
#include <cmath>

#include "base/events/event_helper.h"
#include "objects/client_state.h"
#include "sound/bgm_player.h"
#include "sound/effect_players.h"
#include "ui/animation/animator.h"
#include "ui/core/control.h"
#include "ui/documents/ui_record.h"

namespace {

constexpr double LONGEST_DELAY_MS = INT32_MAX;

bool isMusic(const kv_UISoundInfo& sound) { return sound.PlayType == kv_eUISoundPlayType::AS_BGM; }
bool isLoop(const kv_UISoundInfo& sound) { return sound.PlayType == kv_eUISoundPlayType::REPEAT; }
bool isEndless(const kv_UISoundInfo& sound) { return isLoop(sound) || isMusic(sound); }

// The music that was asked for last.
std::weak_ptr<kv_UISoundInfo>& played = kv_ClientState<std::weak_ptr<kv_UISoundInfo>>();

void stop(const std::shared_ptr<kv_UISoundInfo>& sound) {
  if (!isMusic(*sound)) kv_PlayerSe::Stop(sound->ActiveId);
  else if (played.lock() == sound) kv_PlayerUIBgm::INST().Pause();
}

// Before its active id is lost.
void endLoop(const kv_UISoundInfo& sound) {
  if (isLoop(sound)) kv_PlayerSe::Stop(sound.ActiveId);
}

void start(const std::shared_ptr<kv_UISoundInfo>& shared) {
  kv_UISoundInfo& sound = *shared;
  if (isMusic(sound)) return played = shared, kv_PlayerUIBgm::INST().PlayWithUISoundInfo(sound.Key);
  // The id is overwritten below, and a loop whose id is lost could no longer be stopped.
  endLoop(sound);
  sound.ActiveId = kv_PlayerSe::PlayByCategorizedCid(sound.Category, sound.Key, nullptr, nullptr, -1, isLoop(sound));
}

// The order of these fields is the byte layout, the same for reading and writing. ActiveId is left
// out.
void describeBytes(kv_UIRecord& record, kv_UISoundInfo& info) {
  record.field("", info.Name);
  for (int* number : {&info.Key, &info.Category, &info.PlayType, &info.Trigger}) record.field("", *number);
  record.field("", info.TargetAni);
  record.field("", info.Delay);
}

void describeText(kv_UIRecord& record, std::vector<kv_UISoundInfo>& infos) {
  // When reading, infos comes in empty, so write cannot refuse here, and its "{}" only stands
  // until the attribute is read.
  std::optional<std::string> text = kv_UISoundText::write(infos);
  if (!text) record.fail();
  else if (record.field("sound", *text)) infos = kv_UISoundText::read(*text);
}

}  // namespace

// m_hasOwner tells a player made without an owner from one whose owner has since gone; the weak
// reference yields nothing in either case.
kv_UISoundPlayer::kv_UISoundPlayer(kv_CoreControl* owner) : m_owner(owner), m_hasOwner(owner) {}

void kv_UISoundPlayer::dispose() {
  if (const auto owner = m_owner.lock(); owner && owner->animator())
    owner->animator()->removeEventListener<&kv_UISoundPlayer::onAnimationOver>(kv_AnimationEvent::OVER, this);
  // The table is emptied before the loops end, so mayLoop refuses loops and music that are still
  // waiting.
  for (const Sound& sound : std::exchange(m_sounds, {})) endLoop(*sound);
  kv_IBase::dispose();
}

// --- The table ---

void kv_UISoundPlayer::AddSoundInfo(kv_UISoundInfo info) {
  if (const auto owner = m_owner.lock(); owner && info.Trigger == kv_eUISoundTrigger::ON_ANI_OVER)
    owner->GetAnimator().addEventListener<&kv_UISoundPlayer::onAnimationOver>(kv_AnimationEvent::OVER, this);
  const auto sound = std::make_shared<kv_UISoundInfo>(std::move(info));
  // A replacement keeps the old record's place, and the old record's loop is ended. A one-shot
  // already waiting holds the old record and still plays it.
  const auto place = std::ranges::find(m_sounds, sound->Name, &kv_UISoundInfo::Name);
  if (place == m_sounds.end()) m_sounds.push_back(sound);
  else endLoop(*std::exchange(*place, sound));
}

void kv_UISoundPlayer::RemoveSoundInfo(std::string_view name) {
  const auto place = std::ranges::find(m_sounds, name, &kv_UISoundInfo::Name);
  if (place == m_sounds.end()) return;
  endLoop(**place);
  m_sounds.erase(place);
}

kv_UISoundInfo* kv_UISoundPlayer::Get(std::string_view name) const {
  const auto place = std::ranges::find(m_sounds, name, &kv_UISoundInfo::Name);
  return place == m_sounds.end() ? nullptr : place->get();
}

std::vector<kv_UISoundInfo*> kv_UISoundPlayer::GetByTrigger(int trigger) const {
  std::vector<kv_UISoundInfo*> found;
  for (const Sound& sound : m_sounds)
    if (sound->Trigger == trigger) found.push_back(sound.get());
  return found;
}

bool kv_UISoundPlayer::HasBgm(int trigger) const {
  return std::ranges::any_of(m_sounds,
                             [&](const Sound& sound) { return sound->Trigger == trigger && isMusic(*sound); });
}

void kv_UISoundPlayer::describe(kv_UIRecord& record) {
  std::vector<kv_UISoundInfo> infos;
  if (!record.reads())
    for (const Sound& sound : m_sounds) infos.push_back(*sound);
  if (record.isXml()) describeText(record, infos);
  else record.list("", kv_UIRecord::INT32, infos, describeBytes);
  // Goes through AddSoundInfo so that of duplicate names the last one wins and the animation
  // listener is set. A failed record adds nothing.
  if (record.reads() && record.ok())
    for (kv_UISoundInfo& info : infos) AddSoundInfo(std::move(info));
}

// --- Playing ---

void kv_UISoundPlayer::play(const Sound& sound) {
  if (!(sound->Delay > 0)) return start(sound);
  // Seconds become whole milliseconds: 0.5 gives 500, and 0.0004 gives 0. The cap is 2147483647
  // ms, almost 25 days.
  const double delay = std::min(std::trunc(sound->Delay * 1000), LONGEST_DELAY_MS);
  // The event shares the record but holds the player weakly: a one-shot sounds even after the
  // player is gone, a loop or music only if mayLoop still agrees.
  qd_EventHelper::DispatchEvent(delay, [sound, self = kv_Weak(this)] {
    const auto player = self.lock();
    if (!isEndless(*sound) || (player && player->mayLoop(*sound))) start(sound);
  });
}

bool kv_UISoundPlayer::mayLoop(const kv_UISoundInfo& sound) const {
  const auto owner = m_owner.lock();
  // Compares addresses, not names: a record replaced by one of the same name fails here, so its
  // waiting loop never starts.
  return Get(sound.Name) == &sound && (!m_hasOwner || (owner && owner->IsActivated()));
}

void kv_UISoundPlayer::PlayTriggered(int trigger) {
  for (const Sound& sound : m_sounds)
    if (sound->Trigger == trigger) play(sound);
}

void kv_UISoundPlayer::Play(std::string_view name) {
  if (const auto place = std::ranges::find(m_sounds, name, &kv_UISoundInfo::Name); place != m_sounds.end())
    play(*place);
}

void kv_UISoundPlayer::onAnimationOver() {
  const auto owner = m_owner.lock();
  const kv_Animation* ended = owner && owner->animator() ? owner->animator()->BoundAnimation() : nullptr;
  if (!ended) return;
  // Only the first match in table order plays, even when several records name the same animation.
  const auto place = std::ranges::find(m_sounds, ended->Name(), &kv_UISoundInfo::TargetAni);
  if (place != m_sounds.end()) play(*place);
}

void kv_UISoundPlayer::Stop(std::string_view name) {
  if (const auto place = std::ranges::find(m_sounds, name, &kv_UISoundInfo::Name); place != m_sounds.end())
    stop(*place);
}

void kv_UISoundPlayer::StopAll() {
  for (const Sound& sound : m_sounds) stop(sound);
}

void kv_UISoundPlayer::StopAllRepeat() {
  for (const Sound& sound : m_sounds)
    if (isEndless(*sound)) stop(sound);
}
