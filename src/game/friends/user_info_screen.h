#pragma once

#include "ui/screens/layer_ui.h"

class Net_User;

// The popup about another user of the metropolis. So far it shows nothing.
class UserInfoMini_UI : public kv_CoreLayerUI {
 public:
  void SetUser(Net_User&) {}
};
