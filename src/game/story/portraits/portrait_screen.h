#pragma once

#include "game/story/portraits/portrait_commander.h"
#include "ui/screens/layer_ui.h"

// The dialogue window. It shows the messages of a scene and says when the next page comes. So far it is an empty panel.
class Portrait_UI : public kv_CoreLayerUI {
 public:
  void Init() {}  // forgets the messages and the state of the last scene

  // One message to the queue. One that comes at once is an error line, which does not appear character by character.
  void SetMsg_Element_Push(const std::string& /*text*/, bool /*atOnce*/, int /*page*/, const std::string& /*speaker*/,
                           const std::vector<PortraitTextSpeed>& /*speeds*/ = {}) {}

  void SetMapName(const std::string& /*name*/) {}
  void SetTextAnimationSpeed(double /*seconds*/) {}  // a character
  void OnStandBy() {}                                // a sound holds the page
  void OffStandBy() {}
  void OffPortrait() {}

  int panelTop() const { return m_panel ? m_panel->local_y() : 0; }  // of the view: the portraits stand there

  bool auto_ = false;          // the page goes on by itself
  bool uiOff = false;          // the window is hidden
  bool fadeInPlaying = false;  // the page fades in, and the text waits

 private:
  void InitializedCall() override {
    kv_CoreLayerUI::InitializedCall();
    bind("group_window", m_panel);
  }

  kv_Ref<kv_CoreControl> m_panel;
};
