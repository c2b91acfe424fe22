#pragma once

#include <string>
#include <string_view>

#include "objects/call.h"

class kv_TextInput;
namespace platform {
class DisplayContainer;
class EditField;
}  // namespace platform

// Lends the one editing field of the display list to the input that is being edited: it lies over that input, looks
// like it and takes the typing. Its text goes into the input when the edit ends, so end it before reading an input.
namespace kv_CaretManager {

platform::DisplayContainer& Container();  // the engine root keeps it above the scenes
platform::EditField& Field();             // its only child

kv_TextInput* Target();
inline bool IsEditing() { return Target() != nullptr; }
void BeginEdit(kv_TextInput& control);  // ends another input's edit first
void follow();                          // the input may move, as its page does while it opens
void EndEdit();

int CaretLength();  // in 16-bit units
void setCaretText(std::string_view text);

// While it is set, it gets whatever is entered that is more than one character, and the field does not.
void setPasteEventCall(kv_Call<kv_TextInput&, const std::string&> call);
void PasteFunctionInit();

void reset();  // as at the start of the program

}  // namespace kv_CaretManager
