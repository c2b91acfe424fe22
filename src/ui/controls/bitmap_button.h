#pragma once

#include "ui/controls/group.h"

// A button whose four children are its looks, each a group that the document lays out in full: normal, over, hit and
// disabled. It draws one of them, and never the second.
class kv_BitmapButton : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::BUTTON;
  enum : int { LS_OVER = LS_NEXT, LS_HIT, LS_DISABLE, LS_MAX };

  kv_BitmapButton();

  // Null when the child in that place is no group.
  kv_Group* LsNormal() const { return group(NORMAL); }
  kv_Group* LsOver() const { return group(OVER); }
  kv_Group* LsHit() const { return group(HIT); }
  kv_Group* LsDisable() const { return group(DISABLED); }
  kv_Group* shownGroup() const { return group(m_shown); }

  std::uint32_t label();                // the text id of its first label
  void setLabel(std::uint32_t textId);  // of all its labels, in every look
  std::string value;                    // for the screen's own use; documents do not hold it

  void SetEnable(bool bEnable) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;
  void OnMouseOverOut() override;

  int StateToUint(std::string_view name) const override;  // LS_NORMAL for a name that is not one of the four
  std::string_view StateToString(int state) const override;
  const kv_PropertyTable& properties() const override;
  void describe(kv_UIRecord& record) override;

 protected:
  void InitializedCall() override { m_shown = NORMAL; }
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  enum Look : std::size_t { NORMAL, OVER, HIT, DISABLED, LOOKS };  // places among the children
  kv_Group* group(std::size_t look) const;
  void describeLook(kv_UIRecord& record, std::size_t look);
  void endHit();

  Look m_shown = NORMAL;
};
