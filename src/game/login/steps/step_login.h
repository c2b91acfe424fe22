#pragma once

#include <optional>

#include "game/places/step_core_running.h"
#include "platform/connections/http.h"

class Login_UI;

// The first running scene. It has no world: it owns and shows the login screen, and asks at the back key whether to
// end.
class Step_Login final : public Step_CoreRunning {
 public:
  Step_Login();
  void dispose() override;

  Login_UI* screen() const;  // null when its document has failed, or a change of place has destroyed it
  void SendLoginReq();

  struct URLRequest {
    std::string url, contentType, method;  // the last two are empty for the usual ones
    platform::HttpFields headers, variables;
  };
  // None for an empty address.
  static std::optional<URLRequest> CreateURLRequest(std::string url, std::string contentType = "",
                                                    std::string method = "", platform::HttpFields header = {},
                                                    platform::HttpFields variables = {});

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  kv_CoreEntity* Player() const override { return nullptr; }

 private:
  ~Step_Login() override;

  const kv_Ref<Login_UI> m_uidLogin;
};
