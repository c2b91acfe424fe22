/*
 * Writes a menu as an indented tree and a guide as a list of its steps. describeMenu starts at the
 * given node and addNode calls itself for the nodes that name it as their parent. describeGuide
 * takes the steps of one group and gives each a line with what opens it, what it starts and what
 * closes it. An id without rows gives an empty text.
 */
#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <ranges>
#include <vector>

#include "base/numbers.h"
#include "data/data_factory.h"
#include "data/tables/client/guide_tables.h"
#include "data/tables/client/menu_tables.h"
#include "data/text_l10n.h"
#include "tables/descriptions.h"

namespace {

constexpr int DEEPEST = 20;  // a menu that hangs under itself has no end

// These ids are kept as text, so they are turned into a number before the lookup.
const std::string& textOf(const std::string& id) { return kv_TextL10N::INST().Get(kv_ToUint(kv_TextNumber(id))); }

void addNode(const kv_NaviInfoType& node, int depth, std::string& text) {
  const bool isButton = node.m_eNodeType == NaviNodeType::Button;
  // The empty string is padded to twice the depth, so a node at depth 3 is indented by six spaces.
  // A button is shown by its text, other nodes by the name of their kind.
  text += fmt::format(
      "{:{}}{} {}\n", "", depth * 2, int(node.m_cidKey),
      isButton ? textOf(node.m_ButtonInfo.m_ButtonTextID) : std::string(NaviNodeType::names().name(node.m_eNodeType)));
  // The node at the limit is still written, but not its children. This is what ends the recursion
  // when the menu forms a ring.
  if (depth == DEEPEST) return;
  for (const auto* child : kv_DataFactory::NaviInfo().With<&kv_NaviInfoType::m_cidNodeParent>(node.m_cidKey))
    addNode(*child, depth + 1, text);
}

// In the order in which they begin.
std::string commands(const kv_InformationOpenSituationType& open) {
  std::vector<std::pair<int, std::string>> begun;  // by priority
  const auto add = [&](const char* name, const auto& command) {
    // A command that is not set is left out, while one that switches something off is listed with
    // "no" before its name.
    if (command.m_eActivate <= 0) return;
    const bool isEnd = command.m_eActivate == InformationActivateType::Off;
    begun.emplace_back(command.m_nPriority, fmt::format("{}{}", isEnd ? "no " : "", name));
  };
  add("spotlight", open.m_SpotlightObject), add("text", open.m_Layout), add("arrow", open.m_Arrow);
  add("pause", open.m_PauseSwitch), add("darkness", open.m_ScreenBlackSwitch), add("movie", open.m_PlayMovie);
  add("scrolling", open.m_ScrollMove), add("disabled screens", open.m_DisabledUI);
  // Higher priorities come first, and equal ones keep the order of the calls above: text 1, arrow
  // 5 and pause 1 give arrow, text, pause.
  std::ranges::stable_sort(begun, std::greater(), &std::pair<int, std::string>::first);
  return fmt::format("{}", fmt::join(begun | std::views::values, ", "));
}

}  // namespace

std::string describeMenu(int id) {
  std::string text;
  if (const auto* node = kv_DataFactory::NaviInfo().Get(id)) addNode(*node, 0, text);
  return text;
}

std::string describeGuide(int id) {
  std::string text;
  for (const auto* step : kv_DataFactory::Information().With<&kv_InformationInfoType::m_cidGroup>(id)) {
    const kv_InformationOpenSituationType& open = step->m_OpenSituation;
    text += fmt::format("{}{}{}: {}; until {}\n", InformationOpenSituationType::names().name(open.m_eOpen_Type),
                        open.m_Open_Value1.empty() ? "" : " ", open.m_Open_Value1, commands(open),
                        InformationCloseSituationType::names().name(step->m_CloseSituation.m_eClose_Type));
    // Only a step that switches its layout gets this second line with the words. The first value
    // is the id of a text, the second is printed as it is.
    if (open.m_Layout.m_eActivate > 0)
      text += fmt::format("  {}: {}\n", textOf(open.m_Layout.m_LayoutValue01), open.m_Layout.m_LayoutValue02);
  }
  return text;
}
