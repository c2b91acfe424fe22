/*
 * Passes touches, activations and deactivations on to one dispatcher, which is held weakly: before
 * one is set, or once it is gone, each call does nothing.
 */
#include "ui/screens/state_monitor.h"

#include "ui/screens/layer_ui.h"

namespace kv_UIStateMonitor {

using Event = kv_EventType_UIEventMonitor;
// Never destroyed, so it can still be used while other statics go at exit.
static kv_Weak<kv_EventDispatcher>& observed = *new kv_Weak<kv_EventDispatcher>;

void setSink(kv_EventDispatcher* sink) { observed = sink; }

void buttonTouched(kv_CoreControl& button) {
  if (const auto sink = observed.lock()) sink->dispatchEventNow(Event::UI_BUTTON_TOUCH, &button);
}

void activated(kv_CoreLayerUI& screen) {
  if (const auto sink = observed.lock()) sink->dispatchEventWith(Event::UI_ACTIVATE, &screen, screen.screenId);
}

void deactivating(kv_CoreLayerUI& screen) {
  if (const auto sink = observed.lock()) sink->dispatchEventWith(Event::UI_DEACTIVATE, &screen, screen.screenId);
}

}  // namespace kv_UIStateMonitor
