/*
 * Words the refusal of a text with a forbidden word, and shows it in a dialog.
 */
#include "game/scenes/word_warning.h"

#include "data/constants/const_tids.h"
#include "game/fillers/panel.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"

using qd_UIDataSettingHelper::localText;

std::string refusalOf(std::string_view word) {
  // The word goes through plain() first, so that what somebody typed is not read as markup.
  return localText(kv_ConstTIDs::SLANG) + "\n" + kv_TextMarkup::plain(word);
}

void warnOfWord(std::string_view word) {
  kv_DialogCloser::tell(localText(kv_ConstTIDs::CHARMAKING_WARNING_CHECKNAME_01), refusalOf(word),
                        localText(kv_ConstTIDs::CONFIRM_MAINTENANCE));
}
