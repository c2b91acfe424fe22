/*
 * Checks and masks chat text against a word list that is loaded at the first check, and words the
 * refusal shown for a forbidden one. FilterChat supplies the word that refusalOf and warnOfWord
 * can then report.
 */
#include "game/scenes/forbidden_words.h"

#include <optional>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/tables/client/word_filter.h"
#include "game/scenes/panel.h"
#include "objects/client_state.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"

using qd_UIDataSettingHelper::localText;

namespace EtcHelper {
namespace {

struct State {
  std::optional<WordFilter> words;
  bool hasMasked = false;
};
State& state = kv_ClientState<State>();

const WordFilter& words() {
  // Later calls reuse the loaded list, so a changed file has no effect while this state lasts.
  if (!state.words) state.words = WordFilter::fromFile(kv_ConstVars::NG_WORD_LIST);
  return *state.words;
}

}  // namespace

const std::string* FilterChat(std::string_view text) { return words().find(text); }
std::string ConvChat(std::string_view text) { return words().mask(text, state.hasMasked); }
bool useSlang() { return state.hasMasked; }

}  // namespace EtcHelper

std::string refusalOf(std::string_view word) {
  return localText(kv_ConstTIDs::SLANG) + "\n" + kv_TextMarkup::plain(word);
}

// Takes its wording from refusalOf, so a change there also changes this dialog.
void warnOfWord(std::string_view word) {
  kv_DialogCloser::tell(localText(kv_ConstTIDs::CHARMAKING_WARNING_CHECKNAME_01), refusalOf(word),
                        localText(kv_ConstTIDs::CONFIRM_MAINTENANCE));
}
