#pragma once

#include <string>

#include "game/scenes/core_scene.h"

class kv_CoreLayerUI;

// Takes the place of the whole game when its service has ended: the player's id, the server's message, a button for its
// web page and one to quit. There is no way back.
class Step_ExpiredServices final : public kv_CoreScene {
 public:
  enum : int { ELive, EExpireCash, EExpireService, ERefundNotice, ERefund };

  static void Open(int service_type, const std::string& msg, const std::string& url);  // only the first of a run counts
  static int ServicesExpiredType();

  Step_ExpiredServices(int serviceType, std::string message, std::string url);

  int EPriority() const override { return kv_EScenePriority::HIGH - 1; }  // right under the screens
  bool OnEntering() override;
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }

 private:
  void fill(kv_CoreLayerUI& screen);

  const int m_serviceType;
  const std::string m_message, m_url, m_uniqueId;
};
