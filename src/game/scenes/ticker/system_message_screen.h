#pragma once

#include <map>
#include <vector>

#include "base/lists/queues.h"
#include "ui/screens/layer_ui.h"

class kv_TextLabel;

// The ticker of short system messages: one after another, each fading in as the one before begins to fade out. It is
// awake for the whole run and never takes a press.
class SystemMsg_UI final : public kv_CoreLayerUI {
 public:
  static SystemMsg_UI* find();  // null until the client has started

  SystemMsg_UI();
  void dispose() override;

  // The two kinds look different and share one line of waiting messages.
  void ShowNormalText(std::string_view text) { ShowText({std::string(text), m_LbTxt}); }
  void ShowEmergencyText(std::string_view text) { ShowText({std::string(text), m_LbEmergencyTxt}); }
  void JustShowNormalText(std::string_view text) { JustShowText({std::string(text), m_LbTxt}); }  // over the others
  void JustShowEmergencyText(std::string_view text) { JustShowText({std::string(text), m_LbEmergencyTxt}); }
  void AllRemoveMsg();  // one that shows stays to its end, unless another comes

  int OnMouseUp(kv_Point, kv_Mouse&) override { return kv_ReturnCodeType::S_OK_CONTINUE; }

 private:
  struct MsgInfo {
    std::string text;
    kv_Ref<kv_TextLabel> pattern;
  };

  void InitializedCall() override;
  void DeActivedCall() override;  // nothing fades any more
  void ShowText(MsgInfo message);
  kv_TextLabel* JustShowText(const MsgInfo& message);
  void showNext();
  void onShown(kv_Event& event);
  void startHiding(kv_TextLabel& label);
  void onHidden(kv_Event& event);
  void retire(const kv_Ref<kv_TextLabel>& label);

  // Templates: they are never drawn themselves.
  kv_Ref<kv_TextLabel> m_LbTxt, m_LbEmergencyTxt;
  std::map<kv_TextLabel*, std::vector<kv_Ref<kv_TextLabel>>> m_LbUIPoolMap;  // spare copies, by their template
  std::map<kv_TextLabel*, kv_TextLabel*> m_InstToTemplateMatchingTable;      // of the copies that show
  kv_DynamicQueue<MsgInfo> m_WaitQ;
  bool m_IsWaiting = false;           // a message shows or is about to, and others wait
  kv_Weak<kv_TextLabel> m_lastOfRow;  // whose end brings the next one
};
