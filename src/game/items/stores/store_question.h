#pragma once

#include "ui/screens/popup_ui.h"

// The base of what a store asks before it acts. Its layout is the skin's block store_question.
class StoreQuestion : public Popup_UI {
 protected:
  void InitializedCall() override;  // derived questions call it first

  virtual void cancel() { close(); }
  virtual void confirm() = 0;  // closes it too
};
