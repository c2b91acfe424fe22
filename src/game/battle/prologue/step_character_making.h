#pragma once

#include "game/places/step_core_running.h"

class CharacterMaking_UI;
class UI_CharacterMakingEntity;

// The running scene in which a new player makes a character. It has no world, only the character, which its screen
// shows and changes. It leaves when the character is made.
class Step_CharacterMaking final : public Step_CoreRunning {
 public:
  static Step_CharacterMaking* running();  // null when another scene runs, or none

  Step_CharacterMaking();
  void dispose() override;

  CharacterMaking_UI* CharacterMakingUI() const;  // null until the character's model has loaded
  kv_CoreEntity* Player() const override;

  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_CONTINUE; }

 protected:
  bool CreatePlayer(const kv_Vector3D& position) override;

 private:
  ~Step_CharacterMaking() override;
  void openScreen();

  kv_Ref<UI_CharacterMakingEntity> m_preview;
  kv_Ref<CharacterMaking_UI> m_screen;
};
