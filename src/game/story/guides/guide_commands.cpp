/*
 * Builds the command object for a numeric command type. The type is used directly as an index into
 * a table of makers, each of which constructs one command class on the guides' dispatcher, and an
 * unknown type gives null.
 */
#include "game/story/guides/guide_commands.h"

#include <iterator>

#include "game/story/guides/commands/arrow.h"
#include "game/story/guides/commands/layout.h"
#include "game/story/guides/commands/movie.h"
#include "game/story/guides/commands/screen_black.h"
#include "game/story/guides/commands/spotlight.h"
#include "game/story/guides/commands/switches.h"

// Every instance has the same signature, so makers of different classes fit in one table of
// function pointers.
template <class Cmd>
static kv_Ref<kv_InformationCmdBase> make(kv_EventDispatcher& guideEvents) {
  return kv_Make<Cmd>(&guideEvents);
}

// By kv_EInformationCmdType.
constexpr decltype(&make<kv_InformationCmd_Arrow>) MAKERS[] = {nullptr,
                                                               make<kv_InformationCmd_SpotlightObject>,
                                                               make<kv_InformationCmd_InfoLayout>,
                                                               make<kv_InformationCmd_Arrow>,
                                                               make<kv_InformationCmd_PauseSwitch>,
                                                               make<kv_InformationCmd_ScreenBlackSwitch>,
                                                               make<kv_InformationCmd_Movie>,
                                                               make<kv_InformationCmd_ScrollMove>,
                                                               make<kv_InformationCmd_DisabledUI>};
// This catches a type added without a maker, but not two makers in the wrong order.
static_assert(std::size(MAKERS) == kv_EInformationCmdType::END);

kv_Ref<kv_InformationCmdBase> kv_MakeInformationCmd(int eType, kv_EventDispatcher& guideEvents) {
  // The NONE slot holds a null pointer and must be ruled out before the call, as must END and
  // negative numbers.
  const bool isKnown = eType > kv_EInformationCmdType::NONE && eType < kv_EInformationCmdType::END;
  return isKnown ? MAKERS[eType](guideEvents) : nullptr;
}
