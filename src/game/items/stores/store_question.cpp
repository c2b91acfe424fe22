/*
 * Wires a question's two buttons to cancel and confirm.
 */
#include "game/items/stores/store_question.h"

void StoreQuestion::InitializedCall() {
  SetUseItemDetailView();
  onClick("btn_close", [this] { cancel(); });
  onClick("btn_confirm", [this] { confirm(); });
}
