#include "game/scenes/word_warning.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"

static const std::string& text(std::uint32_t id) { return kv_TextL10N::INST().Get(id); }

std::string refusalOf(std::string_view word) { return text(kv_ConstTIDs::SLANG) + "\n" + kv_TextMarkup::plain(word); }

void warnOfWord(std::string_view word) {
  kv_DialogCloser::tell(text(kv_ConstTIDs::CHARMAKING_WARNING_CHECKNAME_01), refusalOf(word),
                        text(kv_ConstTIDs::CONFIRM_MAINTENANCE));
}
