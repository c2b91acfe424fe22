#pragma once

#include <vector>

#include "protocol/records/server_records.h"
#include "ui/controls/bitmap_button.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

// The window in which the player chooses a channel of the metropolis, page by page. Channels count from 1, by their
// places in the server's list.
class Channel_UI final : public kv_CoreLayerUI {
 public:
  // The player's own. It outlasts the window, which goes at every change of place.
  static int CurrentChannel();  // 0 until the server has told it
  static void SetCurrentChannel(int channel);

  static void open();  // and has the server tell the channels

  void SetChannelInfo(const kv_List<CChannelData>& channels);
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

 private:
  enum State { NORMAL = 1, BUSY, FULL, SELECTED };
  struct Slot {
    kv_Ref<kv_CoreControl> group, normal, select, cantChange, close;
    kv_Ref<kv_TextLabel> number, status;
    std::string word;  // of its load
    State state = NORMAL;
  };
  static constexpr int NONE = -1;

  void InitializedCall() override;
  void ActivatingCall() override;

  int channelOf(int slot) const { return m_nCurPage * int(m_slots.size()) + slot + 1; }
  void turnTo(int page);
  void fillPage();
  void fillSlot(int slot, int userCount);
  void apply(int slot, State state);
  bool isIn(const Slot& slot, kv_Point point) const;
  void press(int slot);
  void askToChange();
  void change();

  std::vector<Slot> m_slots;
  kv_Ref<kv_CoreControl> m_panel, m_previous, m_next, m_confirm;
  kv_List<CChannelData> m_channels;
  int m_nCurPage = 0;
  int m_nSelectChannel = 0;      // 0: none
  int m_selectedSlot = NONE;     // on this page,
  State m_stateBefore = NORMAL;  // which it had before it was selected
  kv_DialogCloser m_question;
};
