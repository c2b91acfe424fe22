#pragma once

#include <string>
#include <string_view>

// The words that players may not exchange, by the game's own list (data/tables/client/word_filter.h), which is read
// once.
namespace EtcHelper {

const std::string* FilterChat(std::string_view text);  // one in what the player is about to send; null for none
std::string ConvChat(std::string_view text);           // masks those that another player has written
bool useSlang();                                       // the last text that was masked had one

}  // namespace EtcHelper

// What a person reads when a text has such a word.
std::string refusalOf(std::string_view word);

void warnOfWord(std::string_view word);  // in a dialog, after a name was refused for it
