/*
 * Finds out why a thing cannot be pressed, or why a press missed it, and says so in words; an
 * empty string means that nothing is in the way. Before a press, whyNotReady() checks what is
 * drawn, its place in the clip, and then, for a control, closing screens and input along its
 * parents; whatShields() asks the display list what lies at the spot. After it, whyNotPressed()
 * compares the control that should answer, from takerOf(), with the one that is marked, from
 * pressedIn(). Nothing here presses or steps, so the caller must ask at the right moment.
 */
#include "support/robot/reach.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/core_engine.h"
#include "platform/display/button.h"
#include "platform/display/edit_field.h"
#include "support/robot/sight.h"
#include "ui/animation/animator.h"
#include "ui/popups/popup_window.h"
#include "ui/text/caret_manager.h"
#include "ui/text/text_input.h"
#include "ui/ui_mgr.h"

namespace reach {

namespace {

kv_Rectangle clipOf(const Thing& thing) { return thing.control ? sight::clipOf(*thing.control) : sight::view(); }

// Inside, or so large that it fills it.
bool fitsAlong(double from, double to, double clipFrom, double clipTo) {
  // In a clip from 0 to 100, 10 to 90 lies inside and -50 to 150 fills it, but 50 to 150 does
  // neither.
  constexpr double SLACK = 1;
  return (from >= clipFrom - SLACK && to <= clipTo + SLACK) || (from <= clipFrom + SLACK && to >= clipTo - SLACK);
}

std::string outside(const Thing& thing, std::string_view how) {
  return fmt::format("it lies at {}, {} {} {}", sight::nameOf(boxOf(thing)), how,
                     clipOf(thing) == sight::view() ? "the window" : "its clip", sight::nameOf(clipOf(thing)));
}

bool isMadeForInput(const kv_CoreControl& control) {
  using enum kv_EControlType::Word;
  return control.GetType() == BUTTON || control.GetType() == SIMPLE_BUTTON || control.GetType() == TEXT_INPUT;
}

// Who answers for a press on it: the button that it is a part of, else itself or the nearest ancestor that takes input.
const kv_CoreControl* takerOf(const kv_CoreControl& control) {
  // An ancestor that lets no input through to its children discards the candidate found below it,
  // and may become the next one itself. A control made for input ends the climb at once, even with
  // its input switched off.
  const kv_CoreControl* taker = nullptr;
  for (const kv_CoreControl* part = &control; part; part = part->Parent()) {
    if (isMadeForInput(*part)) return part;
    if (part != &control && !part->inputchildren) taker = nullptr;
    if (!taker && part->inputenable) taker = part;
  }
  return taker;
}

std::string whyDeaf(const kv_CoreControl& control) {
  for (const kv_CoreControl* part = &control; part; part = part->Parent())
    if (!part->IsEnable()) return sight::nameOf(*part) + " is disabled";
  const kv_CoreControl* taker = takerOf(control);
  if (!taker) return "neither it nor anything around it takes input";
  // Only a control made for input can get here in that state, since takerOf() returns it without
  // asking.
  if (!taker->inputenable) return sight::nameOf(*taker) + " takes no input";
  // takerOf() does not look above a control made for input either, so its ancestors are checked
  // here.
  for (const kv_CoreControl* above = taker->Parent(); above; above = above->Parent())
    if (!above->inputchildren) return sight::nameOf(*above) + " lets no input through to its children";
  return {};
}

// The innermost control that has taken the press; a button stands for its parts.
const kv_CoreControl* pressedIn(const kv_CoreControl& control) {
  // Asked before the children, or a marked label inside a button would be returned in place of the
  // button. Elsewhere the children come first, so the innermost mark wins.
  if (control.IsDragReady() && isMadeForInput(control)) return &control;
  for (const auto& child : control.Children())
    if (const kv_CoreControl* pressed = pressedIn(*child)) return pressed;
  return control.IsDragReady() ? &control : nullptr;
}

bool liesBelow(const kv_CoreControl* lower, const kv_CoreControl& upper) {
  // Later children lie on top, so at each level up to the root only the siblings before this
  // branch count as below.
  for (const kv_CoreControl* part = &upper; part->Parent(); part = part->Parent())
    for (const auto& sibling : part->Parent()->Children()) {
      if (sibling.get() == part) break;
      if (sight::isWithin(lower, *sibling)) return true;
    }
  return false;
}

std::string whoTookIt(const kv_CoreControl& taker) {
  // Walked from the last layer, the topmost, down to the taker's own; layers under that cannot
  // cover it.
  const auto layers = sight::openLayers();
  for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
    const kv_CoreControl* pressed = pressedIn(**layer);
    const bool isOwn = sight::isWithin(&taker, **layer);
    // In its own layer a marked ancestor of the taker explains nothing, since it is marked
    // whichever child was hit. Such a mark is passed over, and the search goes on to the reasons
    // below.
    if (pressed && !(isOwn && pressed != &taker && sight::isWithin(&taker, *pressed)))
      return fmt::format("{} {} lay above it{}", sight::nameOf(*pressed), sight::nameOf(sight::boxOf(*pressed)),
                         sight::whyUnseen(*pressed).empty() ? "" : ", hidden but taking input");
    if (isOwn) break;
    if (const auto* window = dynamic_cast<kv_PopupWindow*>(*layer); window && window->wantsAnswer())
      return sight::nameOf(*window) + " shields it";
  }
  // With no other control marked, the spot may lie outside the box of an ancestor, through which
  // the press would have had to come.
  const kv_Point spot = spotOn({const_cast<kv_CoreControl*>(&taker)});
  for (const kv_CoreControl* above = taker.Parent(); above; above = above->Parent())
    if (!qd_RectangleHelper::IsInPoint(sight::boxOf(*above), spot))
      return fmt::format("it lies outside {} {}, where no press comes", sight::nameOf(*above),
                         sight::nameOf(sight::boxOf(*above)));
  return "no control took the press: a layer of the engine above the interface may have";
}

}  // namespace

kv_Rectangle boxOf(const Thing& thing) {
  return thing.control ? sight::boxOf(*thing.control) : sight::boxOf(*thing.field);
}

kv_Point spotOn(const Thing& thing) {
  // The middle of the whole box could be cut off: a box from 80 to 120 in a clip that ends at 100
  // is pressed at 90, not at 100.
  const kv_Rectangle shown = boxOf(thing).intersection(clipOf(thing));
  return {shown.x + shown.width / 2, shown.y + shown.height / 2};
}

std::string nameOf(const Thing& thing) {
  return (thing.control ? sight::nameOf(*thing.control) : "a text of the display list") + ' ' +
         sight::nameOf(boxOf(thing));
}

// --- Before the press ---

std::string whyUnseen(const Thing& thing) {
  if (std::string why = thing.control ? sight::whyUnseen(*thing.control) : ""; !why.empty()) return why;
  return boxOf(thing).intersection(clipOf(thing)).isEmpty() ? outside(thing, "outside") : "";
}

std::string whyNoInput() {
  if (!kv_EngineINST || !kv_EngineINST->InputDevice()) return "the client has not started";
  return kv_EngineINST->IsLock_Input() || kv_EngineINST->InputDevice()->Pause() ? "input is locked" : "";
}

std::string whyNotReady(const Thing& thing) {
  if (std::string why = whyUnseen(thing); !why.empty()) return why;
  const kv_Rectangle box = boxOf(thing), clip = clipOf(thing);
  if (!fitsAlong(box.left(), box.right(), clip.left(), clip.right()) ||
      !fitsAlong(box.top(), box.bottom(), clip.top(), clip.bottom()))
    return outside(thing, "partly outside");
  // A text of the display list is ready once it fits; neither the engine's input lock nor a
  // closing screen is asked about.
  if (!thing.control) return {};
  for (const kv_CoreControl* part = thing.control.get(); part; part = part->Parent())
    if (kv_UIMgr::INST->isLeaving(part->GetID())) return "its screen is closing";
  const std::string why = whyDeaf(*thing.control);
  return why.empty() ? whyNoInput() : why;
}

bool isAnimated(const Thing& thing) {
  for (const kv_CoreControl* part = thing.control.get(); part; part = part->Parent())
    if (part->animator() && part->animator()->IsPlayingAnimation()) return true;
  return false;
}

std::string whatShields(const Thing& thing, platform::Stage& stage, kv_Point spot) {
  // The spot is in units of the view, while the stage looks things up in those of the window.
  const kv_Point place = sight::toWindow(spot);
  platform::DisplayObject* met = stage.targetOf(place.x, place.y);
  if (thing.field) {
    const auto* around = dynamic_cast<platform::DisplayContainer*>(met);
    // A container around the field may take the press for it, but the stage contains everything on
    // it, so meeting the stage proves nothing.
    if (met == thing.field.get() || (around && around != &stage && around->contains(thing.field.get()))) return {};
    if (dynamic_cast<platform::Button*>(met) && met->parent() == thing.field->parent()) return {};  // under its label
  } else if (kv_IsGameInput(*kv_EngineINST, met) ||
             (thing.control.get() == kv_CaretManager::Target() && met == &kv_CaretManager::Field())) {
    return {};
  }
  const auto* text = dynamic_cast<platform::TextField*>(met);
  if (met == &stage) return "nothing of the display list takes a press there";
  return text ? fmt::format("the display list's text \"{}\" lies above it", sight::textOf(*text))
              : "something of the display list lies above it";
}

// --- After it ---

// An ancestor is marked whichever of its children lay on top, so then the innermost one must be the right one.
std::string whyNotPressed(const kv_CoreControl& control) {
  if (control.IsGone() || &control == kv_CaretManager::Target()) return {};  // the press has done that
  const kv_CoreControl* taker = takerOf(control);
  if (!taker) return {};  // likewise
  const kv_CoreControl* pressed = pressedIn(*taker);
  // The innermost mark may be the taker, something within the control asked for, or a control not
  // made for input that lies below it. A button elsewhere that got the press is a miss. The taker
  // itself must be marked in each case.
  const bool isRight = pressed == taker || sight::isWithin(pressed, control) ||
                       (pressed && !isMadeForInput(*pressed) && liesBelow(pressed, control));  // its paper
  return taker->IsDragReady() && isRight ? "" : whoTookIt(*taker);
}

}  // namespace reach
