/*
 * Starts a scene or a talk from its bare id, and carries keyboard and mouse events to a list of
 * screens. Both event functions wrap the one call they need in a lambda and give it to dispatch(),
 * which walks the list from its end and stops at the first answer that does not mean to continue.
 */
#include "game/story/portrait_helper.h"

#include <ranges>

#include "data/data_factory.h"
#include "data/tables/world/story_tables.h"
#include "engine/input_device.h"
#include "game/story/portrait_manager.h"
#include "ui/screens/layer_ui.h"

namespace PortraitHelper {

void PlayStoryScene(int storySceneCID) {
  if (PortraitMgr::INST) PortraitMgr::INST->PlayStoryScene(kv_DataFactory::StorySceneInfo().Get(storySceneCID));
}

void PlayInteraction(int interactionCID) {
  if (PortraitMgr::INST) PortraitMgr::INST->PlayInteraction(interactionCID);
}

template <class Offer>
static int dispatch(Screens screens, Offer offer) {
  // Stays the answer when the list is empty or no screen in it is enabled.
  int answer = kv_ReturnCodeType::S_OK_CONTINUE;
  for (const kv_Ref screen : std::views::reverse(screens)) {
    if (!screen->IsEnable()) continue;
    answer = offer(*screen);
    if (!kv_ReturnCodeType::CONTINUE(answer)) break;
  }
  return answer;
}

int _DispatchKeyboardEventProc(Screens screens, kv_Keyboard& keyboard, kv_InputDevice& device) {
  return dispatch(screens, [&](kv_CoreLayerUI& screen) { return screen.OnKeyboardEventProc(keyboard, device); });
}

int _DispatchMouseEventProc(Screens screens, kv_Mouse& mouse) {
  const kv_Point point = mouse.CurPos();
  return dispatch(screens, [&](kv_CoreLayerUI& screen) {
    // A screen gets one call per event, the first that fits in this order: a move hides a press or
    // release that comes with it.
    if (mouse.IsMovingOnce()) return screen.OnMouseMove(point, mouse);
    if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) return screen.OnMouseDown(point, mouse);
    if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) return screen.OnMouseUp(point, mouse);
    if (mouse.IsWheelingOnce()) return screen.OnMouseWheeling(point, mouse);
    return int(kv_ReturnCodeType::S_OK_CONTINUE);
  });
}

}  // namespace PortraitHelper
