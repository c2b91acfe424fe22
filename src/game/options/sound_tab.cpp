/*
 * Handles three volume sliders, each with an off button, and two plain switches for story scenes
 * and push. Every change of volume, by drag, slide or button, ends in switchCategory(), which
 * stores it, applies it to the sound, redraws the slider and marks it for the server. The server
 * hears of it later, when the timer fires or the tab is disposed of. The switches stay on the
 * device. refresh() reads the stored state back and must follow bind(), which finds the controls.
 */
#include "game/options/sound_tab.h"

#include <algorithm>

#include "base/capabilities_helper.h"
#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "game/scenes/panel.h"
#include "game/story/portrait_manager.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"
#include "sound/sound_manager.h"

using namespace qd_UIDataSettingHelper;

namespace {

// The position is the category's number everywhere: in m_categories, for the sound manager, and,
// raised by one, for the server.
constexpr struct {
  const char* name;
  std::uint32_t volumeSlot, stateSlot;
} CATEGORY_INFO[SoundTab::CATEGORIES] = {
    {"bgm", kv_StorageType::E_STORAGE_TYPE_SOUND_BGM, kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_BGM},
    {"se", kv_StorageType::E_STORAGE_TYPE_SOUND_SE, kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_SE},
    {"voice", kv_StorageType::E_STORAGE_TYPE_SOUND_VOICE, kv_StorageType::E_STORAGE_TYPE_SOUND_STATE_VOICE}};

constexpr std::uint32_t KEPT = 1;  // the key of the slider's place, beside the volume that is heard

std::string buttonOf(int category) { return std::string("btn_") + CATEGORY_INFO[category].name + "_off"; }

}  // namespace

void SoundTab::bind() {
  for (int i = 0; i < CATEGORIES; ++i) {
    Category& category = m_categories[std::size_t(i)];
    const std::string name = CATEGORY_INFO[i].name;
    m_screen.bind("handle_" + name, category.handle);
    m_screen.bind(name + "_active_gage", category.activeGauge);
    m_screen.bind(name + "_nonactive_gage", category.greyGauge);
    m_screen.onClick(buttonOf(i), [this, i] { toggle(i); });
  }
  // One track serves as the measure for all three sliders, in place and in width.
  m_screen.bind("panel_bgm_bg", m_track);
  for (const int which : {STORY, PUSH})
    m_screen.onClick(m_switches[std::size_t(which)].button, [this, which] { toggleSwitch(which); });
  SetEnableUI(&m_screen.FindCustomId_Safety("group_push"), qd_CapabilitiesHelper::IsMobile());
  m_OptionTimer.onTimer = {this, [this] { _SendOptionChange(); }};
}

void SoundTab::dispose() {
  // A running timer means that a change is still unsent, and it would be lost with the tab.
  if (m_OptionTimer.running()) _SendOptionChange();
  kv_IBase::dispose();
}

void SoundTab::refresh() {
  release();  // of what was held when the screen last closed
  kv_LocalStorage& storage = kv_LocalStorage::INST();
  for (int i = 0; i < CATEGORIES; ++i) {
    Category& category = m_categories[std::size_t(i)];
    // The state slot holds "on", hence the negation. A category with nothing stored counts as off.
    category.isOff = !storage.GetBoolean(CATEGORY_INFO[i].stateSlot).value_or(false);
    // Whatever was switched off before its place was kept comes back whole.
    m_listVolumeValue[std::size_t(i)] =
        storage.GetNumber(CATEGORY_INFO[i].volumeSlot, category.isOff ? KEPT : 0).value_or(category.isOff);
    showVolume(i);
  }
  for (Switch& each : m_switches) {
    // A switch that was never stored is written down as on, so that other readers of the slot find
    // a value.
    if (!storage.Has(each.slot, 0)) storage.Set(each.slot, 0, true);
    each.isOff = !storage.GetBoolean(each.slot).value_or(true);
    lightButton(each.button, each.isOff);
  }
  PortraitMgr::INST->setSkipClearMissionStoryScene(m_switches[STORY].isOff);
}

// --- What it shows ---

void SoundTab::showVolume(int category) {
  const Category& shown = m_categories[std::size_t(category)];
  // Volume as a length on the track: 0.5 of a track 200 wide is 100. The handle is then centred on
  // that point, half its own width further left.
  const double length = m_listVolumeValue[std::size_t(category)] * m_track->width();
  for (const auto& gauge : {shown.activeGauge, shown.greyGauge})
    gauge->setScale_x(std::max(length / std::max(gauge->width(), 1), 0.01));  // a sliver of an empty one
  shown.handle->setLocal_x(int(shown.activeGauge->local_x() + length - shown.handle->width() / 2.0));
  shown.activeGauge->setVisible(!shown.isOff);
  shown.greyGauge->setVisible(shown.isOff);
  lightButton(buttonOf(category), shown.isOff);
}

void SoundTab::lightButton(std::string_view button, bool isOff) {
  using V = kv_ConstVars;
  // The button says "off", so it is lit while the sound or switch is off.
  m_screen.Set_UIButtonImage(button, 0, isOff ? V::OPTIONSETTING_ONOFF_MAT_ON : V::OPTIONSETTING_ONOFF_MAT_OFF);
}

// --- Sliders ---

double SoundTab::volumeAt(double x) const {
  const auto track = m_track->LocalToGlobal(m_track->localpos());
  return track && m_track->width() > 0 ? (x - track->x) / m_track->width() : 0;
}

// The handle's height tells the sliders apart, since the track is shared. Sideways the pointer may
// be up to 15 beyond either end, so the handle can still be grabbed at 0 and at full volume.
bool SoundTab::isOnSlider(const Category& category, kv_Point pointer) const {
  constexpr double MARGIN = 15;
  const auto handle = category.handle->LocalToGlobal(category.handle->localpos());
  const double x = volumeAt(pointer.x) * m_track->width();
  return handle && pointer.y >= handle->y && pointer.y <= handle->y + category.handle->height() && x >= -MARGIN &&
         x <= m_track->width() + MARGIN;
}

// Near the handle a drag begins; elsewhere the handle comes to the pointer.
void SoundTab::press(kv_Point pointer) {
  // A share of the track, not a distance in pixels: with the handle at 0.5, a press at 0.6 starts
  // a drag, and one at 0.8 makes the handle slide there.
  constexpr double NEAR = 0.2;
  for (int i = 0; i < CATEGORIES; ++i) {
    Category& category = m_categories[std::size_t(i)];
    if (!isOnSlider(category, pointer)) continue;
    const double volume = volumeAt(pointer.x);
    if (std::abs(volume - m_listVolumeValue[std::size_t(i)]) < NEAR) category.isDragged = true;
    else return slideTo(i, std::clamp(volume, 0.0, 1.0));
  }
}

void SoundTab::slideTo(int category, double volume) {
  kv_Ref<kv_Tween>& slide = m_categories[std::size_t(category)].slide;
  // An earlier slide is ended first, or two tweens would set the same volume by turns.
  if (slide) slide->dispose();
  slide = kv_Make<kv_Tween>(kv_ConstVars::OPTIONSETTING_SLIDE_TWEEN_TIME, kv_Transitions::EASE_OUT);
  // Starts from the present volume, and each step goes through setVolume(), so the sound follows
  // the handle and the place is stored on the way.
  slide->animate({this, [category](double& value) { value = m_listVolumeValue[std::size_t(category)]; }},
                 {this, [this, category](double value) { setVolume(category, value); }}, volume);
  kv_Juggler::INST->add(slide);
}

// A pointer past either end changes nothing: the volume stays at the last place within the track.
void SoundTab::drag(kv_Point pointer) {
  const double volume = volumeAt(pointer.x);
  for (int i = 0; i < CATEGORIES; ++i)
    if (m_categories[std::size_t(i)].isDragged && volume >= 0 && volume <= 1) setVolume(i, volume);
}

void SoundTab::release() {
  for (Category& category : m_categories) category.isDragged = false;
}

// --- What changes ---

void SoundTab::setVolume(int category, double volume) {
  m_listVolumeValue[std::size_t(category)] = std::clamp(volume, 0.0, 1.0);
  // Moving a slider also switches its category on, even if it was off before.
  switchCategory(category, false);
}

void SoundTab::toggle(int category) { switchCategory(category, !m_categories[std::size_t(category)].isOff); }

// The place of the slider outlives switching off. With the slider at 0.6, off stores 0 under key 0
// and 0.6 under KEPT, and on again stores 0.6 under both.
void SoundTab::switchCategory(int category, bool isOff) {
  m_categories[std::size_t(category)].isOff = isOff;
  const double volume = isOff ? 0 : m_listVolumeValue[std::size_t(category)];
  kv_LocalStorage::INST().Set(CATEGORY_INFO[category].volumeSlot, 0, volume);
  kv_LocalStorage::INST().Set(CATEGORY_INFO[category].volumeSlot, KEPT, m_listVolumeValue[std::size_t(category)]);
  kv_LocalStorage::INST().Set(CATEGORY_INFO[category].stateSlot, 0, !isOff);
  // Without a sound manager the choice is still stored, shown and reported.
  if (kv_SoundManager::INST) {
    kv_SoundManager::INST->ChangeCategoryVolume(category, volume);
    kv_SoundManager::INST->SetListVolume();
  }
  showVolume(category);
  PushOptionChange(category);
}

void SoundTab::toggleSwitch(int which) {
  Switch& changed = m_switches[std::size_t(which)];
  changed.isOff = !changed.isOff;
  lightButton(changed.button, changed.isOff);
  kv_LocalStorage::INST().Set(changed.slot, 0, !changed.isOff);
  // The portrait manager keeps its own copy of this setting, so it must be told at each change as
  // well as in refresh().
  if (which == STORY) PortraitMgr::INST->setSkipClearMissionStoryScene(changed.isOff);
}

// --- What the server hears ---

void SoundTab::PushOptionChange(int category) {
  m_categories[std::size_t(category)].isToReport = true;
  // Every change starts the wait afresh, so a drag with its many steps is gathered into one
  // message.
  m_OptionTimer.reset();
  m_OptionTimer.start();
}

void SoundTab::_SendOptionChange() {
  CPacket_SOUND_OPTION_CHANGE_REQ request;
  for (int i = 0; i < CATEGORIES; ++i) {
    Category& category = m_categories[std::size_t(i)];
    // Reading the mark clears it, so each report holds only what has changed since the last one.
    if (std::exchange(category.isToReport, false))
      request.m_SoundOptionListVec.push_back({.m_sSoundType = i + 1,
                                              .m_bIsON = !category.isOff,
                                              .m_sVolumeSize = int(m_listVolumeValue[std::size_t(i)] * 100)});
  }
  if (!request.m_SoundOptionListVec.empty()) kv_NetworkUtil::PhysicalSocket().Send(request);
}
