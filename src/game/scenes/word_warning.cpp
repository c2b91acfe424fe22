#include "game/scenes/word_warning.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"

void warnOfWord(std::string_view word) {
  if (!kv_PopupManager::INST) return;
  const auto text = [](std::uint32_t id) { return kv_TextL10N::INST().Get(id); };
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->PopupCommonDialog_Style_1(
      text(kv_ConstTIDs::CHARMAKING_WARNING_CHECKNAME_01),
      text(kv_ConstTIDs::SLANG) + "\n" + kv_TextMarkup::plain(word), text(kv_ConstTIDs::CONFIRM_MAINTENANCE),
      closer.closing(), {}, nullptr, true, kv_PopupManager::E_OPT_SHOW_TITLE));
}
