#pragma once

#include "game/places/running/picking_buffer.h"
#include "game/scenes/core_scene.h"
#include "game/town/editing/linear_reducer.h"
#include "game/town/entities/home_props.h"

class Step_CoreRunning;

// The base of the home town's two edit modes: a layer over the running town, on whose map, registry and zoom it works.
// While it is entered the player's character is away and the town gets no touch. The player drags the map or a preview,
// which is red where it cannot stand, or taps what stands there already. It shows a list of what can be placed while it
// is idle, and the placement buttons otherwise.
//
// What is selected, and the town itself, may vanish by a notice at any time: so both are only observed.
class Step_HometownBuildBase : public kv_CoreScene {
 public:
  enum : int { STATE_DISABLE, STATE_NORMAL, STATE_NEW, STATE_EDIT };  // left; idle; placing; moving what stands

  void dispose() override;

  int GetState() const { return m_eState; }
  void SetState(int state);                               // and shows its screens, which forgets the buttons' target
  bool IsBuildable(const Home_CoreEntity& entity) const;  // there is free ground, and nobody in view is too close

  bool IsSkipNextRendering() const override { return false; }
  bool OnEntering() override;
  void OnLeaving() override;
  void OnExit();  // lets go of everything and closes its screens
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;

 protected:
  Step_HometownBuildBase(int listScreen, int editedType) : m_listScreen(listScreen), m_editedType(editedType) {}

  virtual void UpdateUI();
  virtual void ProcessPickingEntity(Home_CoreEntity& target) = 0;  // one that stands in the town has been tapped
  void forgetTouch();  // for a dialog, past which the release does not come: nothing is dragged any more

  // --- The preview ---

  Home_CoreEntity* preview() const { return m_PrevEntity && !m_PrevEntity->IsGone() ? m_PrevEntity.get() : nullptr; }
  kv_Vector3D viewCentre() const;                    // on the map: where a new one appears
  void showPreview(kv_Ref<Home_CoreEntity> entity);  // in place of the one before
  void ReleasePrevEntity();
  // Opens the placement buttons for it: a state of this scene, and one of Build_SelectUI.
  void offerPlacing(int state, int buttons);

  // --- The selection ---

  kv_Ref<Home_CoreEntity> selected() const { return m_SelectedEntity.lock(); }
  void select(Home_CoreEntity& entity);  // in place of the one before
  void ReleasePickedEntity();            // and the preview
  void endEditing();                     // releases both and is idle again

  // Commands of CPacket_HOMETOWN_COMMAND_REQ for what is selected; nothing is sent once that has vanished. No answer is
  // awaited: the town follows its model.
  void sendCommand(int command, kv_Point position = {}, int cash = 0);
  void endMove(int command);  // sends it only when the preview stands elsewhere, and nothing happens where it cannot

 private:
  kv_Ref<Step_CoreRunning> town() const;                        // null without a map
  Home_CoreEntity* PickingPreviewEntity(kv_Point point) const;  // null unless the touch grabs it
  bool isBeingEdited(const kv_CoreEntity& entity) const;        // or a part of that
  void hover(Step_CoreRunning& town, kv_Point point, bool hasLeft);
  void press(Step_CoreRunning& town, kv_Point point);
  void release(kv_Point point);
  void drag(Step_CoreRunning& town, kv_Point point);
  void showWhetherItFits();
  static kv_LinearReducer makeReducer() { return {40, 7}; }

  const int m_listScreen;
  const int m_editedType;  // an EntityType
  int m_eState = STATE_NORMAL;
  kv_Weak<Step_CoreRunning> m_town;
  kv_Weak<Home_CoreEntity> m_SelectedEntity;
  kv_Ref<Home_CoreEntity> m_PrevEntity;

  PickingBuffer m_picked;
  bool m_bPrevPicked = false, m_bDragging = false;
  kv_Point m_TouchedPos, m_OriginMapPos;  // where the touch began, and the camera's place then
  kv_LinearReducer m_Reducer = makeReducer();
};
