#pragma once

#include <string>
#include <vector>

#include "base/maths/geometry.h"
#include "objects/call.h"
#include "platform/display/display.h"

namespace platform {
class Button;
class TextField;
}  // namespace platform

// A message box on the display list, which needs neither the engine nor any content: a cover, a text and a row of
// buttons. The caller adds it to a container, and may keep it to show it again. A click takes it out of its parent and
// then runs the button's action, if it has one. Where its pictures are missing it draws plain shapes.
class kv_LauncherPopup final : public platform::DisplayContainer {
 public:
  // Of the screen only the size counts.
  kv_LauncherPopup(const kv_Rectangle& screen, const std::string& body, std::vector<std::string> labels,
                   std::vector<kv_Call<>> actions, bool showCover = true);

  const std::string& bodyText() const;
  void setBodyText(const std::string& text);  // the field stays where it was laid out

 private:
  ~kv_LauncherPopup() override;
  void addBody(const std::string& text);
  void showBackground(const kv_Ref<platform::Bitmap>& picture);
  void showButtons(const kv_Ref<platform::Bitmap>& picture);
  void addLabel(const std::string& text, const platform::Button& button);
  void armButtons(const kv_Ref<platform::Bitmap>& pressed);
  void onClick(DisplayObject* target);

  const kv_Point m_centre;
  const std::vector<std::string> m_labels;
  const std::vector<kv_Call<>> m_actions;
  kv_Ref<platform::BitmapView> m_background;
  kv_Ref<platform::TextField> m_body;
  std::vector<kv_Ref<platform::Button>> m_buttons;
};

// Tells that the network cannot be reached. The left button ends the application.
kv_Ref<kv_LauncherPopup> kv_MakeNetworkPopup(const kv_Rectangle& screen, kv_Call<> tryAgain);
