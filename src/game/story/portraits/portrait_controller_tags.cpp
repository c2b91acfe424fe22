/*
 * Writes what the tags of a page say into that page while it is built. Single values go into the
 * page's effects map, where has() and valueOf() find them during play, and what is meant for one
 * slot also changes the portrait there at once. The portraits therefore have to be in the page
 * before its tags come. SetPortraitEffect() also derives the summary entries FADEOUT, FADEIN and
 * SLIDE_OUT, which fadeOut(), fadeIn() and slideOut() report.
 */
#include <algorithm>

#include "base/maths/numbers.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_entity.h"

using Effect = EPortraitEffectType;

namespace {

bool isBetween(Effect effect, Effect first, Effect last) { return effect >= first && effect <= last; }

// The slots follow each other in the enumeration, and so do the directions of a slide.
int slotOf(Effect effect, Effect ofRight) { return (effect - ofRight) % 3 + 1; }

}  // namespace

void PortraitController::SetPortraitEffect(int key, Effect effect, std::string_view text) {
  const double value = kv_FiniteOrZero(kv_TextNumber(text));
  Page& page = m_pages[key];
  const auto each = [&page](int slot, auto&& change) {  // 0: in all slots
    for (const auto& portrait : page.portraits)
      if (slot == 0 || portrait->posType == slot) change(*portrait);
  };
  page.effects[Effect::EFFECT_FLAG] = 1;

  // The distance from FOCUSOFFALL is the slot itself, with 0 for all slots. The portrait's flag
  // carries the effect, so it gets no entry of its own.
  if (isBetween(effect, Effect::FOCUSOFFALL, Effect::FOCUSOFFCENTER))
    return each(effect - Effect::FOCUSOFFALL, [](UI_PortraitEntity& portrait) { portrait.focusOff = true; });
  if (effect == Effect::NAME_SIGN_ON) {
    page.effects[Effect::NAME_SIGN_OFF] = 0;
    return;
  }
  // NAME_SIGN_OFF needs no value, so 1 is stored for nameSignUIOff() to see. Other text without a
  // finite number stores 0 and still counts for has().
  page.effects[effect] = effect == Effect::NAME_SIGN_OFF ? 1 : value;

  if (effect == Effect::TAG_PLAY_MOVIE) page.movie = text;
  if (isBetween(effect, Effect::FADEOUTALL, Effect::FADEOUTBG)) page.effects[Effect::FADEOUT] = 1;
  // A fade-in of a single slot is left out, because startFades() starts it with the page.
  if (effect == Effect::FADEINALL || effect == Effect::FADEINCHA || effect == Effect::FADEINBG)
    page.effects[Effect::FADEIN] = 1;
  if (isBetween(effect, Effect::FADEOUT_RIGHTCHA, Effect::FADEOUT_CENTERCHA))
    each(slotOf(effect, Effect::FADEOUT_RIGHTCHA),
         [value](UI_PortraitEntity& portrait) { portrait.fadeOut = true, portrait.fadeOutTime = value; });
  if (isBetween(effect, Effect::FADEIN_RIGHTCHA, Effect::FADEIN_CENTERCHA))
    each(slotOf(effect, Effect::FADEIN_RIGHTCHA), [value](UI_PortraitEntity& portrait) {
      portrait.FadeIn = true, portrait.FadeInTime = value;
      // Unseen until its fade-in begins; InitEntityFadeIn() takes this back.
      portrait.SetAlpha(0);
    });
  // Each direction has three effects in a row: a distance of 4 is the second direction's left
  // portrait, 4 % 3 + 1 = 2.
  if (isBetween(effect, Effect::SLIDE_IN_LEFT_RIGHTENTITY, Effect::SLIDE_IN_DOWN_CENTERENTITY))
    each(slotOf(effect, Effect::SLIDE_IN_LEFT_RIGHTENTITY),
         [=](UI_PortraitEntity& portrait) { portrait.slideInType = effect, portrait.slideInSpeed = value; });
  if (isBetween(effect, Effect::SLIDE_OUT_LEFT_RIGHTENTITY, Effect::SLIDE_OUT_DOWN_CENTERENTITY))
    each(slotOf(effect, Effect::SLIDE_OUT_LEFT_RIGHTENTITY), [&, value](UI_PortraitEntity& portrait) {
      portrait.slideOutType = effect, portrait.slideOutSpeed = value;
      // Set only when the slot has a portrait, so that slideOut() is not true with nobody there to
      // slide.
      page.effects[Effect::SLIDE_OUT] = 1;
    });
}

void PortraitController::SetRenderEffect(int page, Effect effect, const std::vector<double>& values) {
  setRenderEffect(page, effect, values, &UI_PortraitEntity::shake);
}

void PortraitController::SetRenderEffect2(int page, Effect effect, const std::vector<double>& values) {
  setRenderEffect(page, effect, values, &UI_PortraitEntity::shakeDown);
}

void PortraitController::setRenderEffect(int page, Effect effect, const std::vector<double>& values,
                                         PortraitShake UI_PortraitEntity::*shake) {
  if (effect == Effect::FLASHFADE) m_pages[page].flash = values;
  if (!isBetween(effect, Effect::SHAKE_RIGHTCHA, Effect::SHAKE_CENTERCHA)) return;
  // A short list is filled up with 0: "8 6" gives power 8, pixelArea 6 and time 0.
  const auto value = [&](std::size_t place) { return place < values.size() ? values[place] : 0; };
  for (const auto& portrait : pageOf(page).portraits)
    if (portrait->posType == slotOf(effect, Effect::SHAKE_RIGHTCHA))
      (*portrait).*shake = {.isOn = true, .power = value(0), .pixelArea = value(1), .time = value(2)};
}
