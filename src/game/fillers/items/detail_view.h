#pragma once

#include "ui/screens/popup_ui.h"

struct CFellowData;

// The popup that tells all about one item or fellow; screens open it through ItemDetailViewHelper. Its kinds differ
// only in a row of detail_view.cpp: a document and what fills it. It is modal, and its close button, the back key and
// a tap beside it close it.
class DetailView final : public Popup_UI {
 public:
  enum Kind : int {
    ItemDetail_DefaultUI,
    ItemDetail_SetCostumeUI,
    ItemDetail_Weapon,
    ItemDetail_Fellow,
    ItemDetail_Fishing_Rod,
    ItemDetail_Fishing_Lure,
    ItemDetail_Fishing_Fish,
    KINDS
  };

  static kv_Ref<DetailView> Create(Kind kind);  // closed; null without its document

  void Show(int itemCid, std::uint32_t itemUid);
  // Without such a fellow of the player's, or without a record, these show a new one of that kind.
  void ShowByUID(int fellowCid, std::uint32_t fellowUid);
  void ShowByData(int fellowCid, const CFellowData* fellow);
  void Close();

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;

 private:
  void InitializedCall() override;
  void showFellow(const CFellowData& fellow, bool isOwn);
  void open();

  Kind m_kind = ItemDetail_DefaultUI;
  bool m_wasPressedBeside = false;  // the press that opened it does not count
};
