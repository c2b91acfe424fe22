/*
 * Collects signs of trouble for a test: misses, shown labels, the debugger's printed messages and
 * errors that reach the loop. The handlers pass what they find to note(), which leaves out what is
 * expected or already told and appends the rest to one text that the take calls hand over and
 * empty. Trace lines go another way, into a short queue behind a mutex, and never become
 * complaints.
 */
#include "support/robot/watch.h"

#include <fmt/format.h>

#include <deque>
#include <mutex>

#include "base/debugger.h"
#include "data/constants/const_parser.h"
#include "platform/loop.h"
#include "platform/trace.h"
#include "ui/text/text_label.h"

namespace {

// Indexed by the number of a Trouble, so the order must follow the enum.
constexpr std::string_view MEANINGS[] = {"missing control",   "missing file", "missing text",   "text does not fit",
                                         "list without rows", "error log",    "uncaught error", "unwritten text"};
// Compares the count only, and counts on CONSTANT being the last kind.
static_assert(std::size(MEANINGS) == std::size_t(Trouble::CONSTANT) + 1);
// onMiss() casts a kv_MissKind to Trouble by its number, so the two enums must begin alike.
static_assert(int(Trouble::LIST) == int(kv_MissKind::LIST));

std::string describe(Trouble kind, const std::string& name) {
  return fmt::format("{} \"{}\"", MEANINGS[int(kind)], name);
}

std::mutex logMutex;  // workers write lines too
std::deque<std::string> logLines;

void keep(std::string_view line) {
  constexpr std::size_t MOST_LINES = 12;
  if (line.starts_with("[ Constant Change ]")) return;
  const std::lock_guard lock(logMutex);
  logLines.emplace_back(line);
  if (logLines.size() > MOST_LINES) logLines.pop_front();
}

}  // namespace

Watch::Watch() {
  if (!std::getenv("ROBOT_LOG")) platform::setTrace(keep);
  kv_Misses::notices().add<&Watch::onMiss>(kv_Misses::MISSED, this);
  kv_Misses::notices().add<&Watch::onShown>(kv_TextLabel::SHOWN, this);
  kv_Debugger::notices().add<&Watch::onFatal>(kv_Debugger::PRINT_MESSAGE, this);
  platform::setUncaughtHandler({this, [this](const std::exception_ptr& error) { onUncaught(error); }});
  // The set holds views, so the names must stay in place as long as the watch is used.
  for (const kv_Constant& constant : kv_ConstParser::TIDs()) m_constants.insert(constant.name);
}

void Watch::dispose() {
  platform::setUncaughtHandler(nullptr);
  platform::setTrace(nullptr);
  kv_IBase::dispose();
}

std::string Watch::lastLogLines() {
  const std::lock_guard lock(logMutex);
  std::string text;
  for (const std::string& line : std::exchange(logLines, {})) text += "  " + line + '\n';
  return text;
}

void Watch::note(Trouble kind, const std::string& name) {
  const bool byPart =
      kind == Trouble::TEXT || kind == Trouble::LABEL || kind == Trouble::FATAL || kind == Trouble::UNCAUGHT;
  bool isExpected = false;
  // The loop goes on after a match, so one event can fulfil several expectations. With "title"
  // expected, a LABEL "title: Hello" counts, but a CONTROL must be named exactly so.
  for (Expected& expected : m_expected)
    if (expected.kind == kind && (byPart ? name.find(expected.name) != name.npos : name == expected.name))
      isExpected = expected.hasCome = true;
  // takeTrouble() leaves m_told as it is, so a repeated trouble stays silent until
  // takeComplaints() clears it.
  if (!isExpected && m_told.insert(describe(kind, name)).second)
    m_complaints += fmt::format("{}, first after {}\n", describe(kind, name), doing);
}

std::string Watch::takeTrouble() { return std::exchange(m_complaints, {}); }

std::string Watch::takeComplaints() {
  for (const Expected& expected : std::exchange(m_expected, {}))
    if (!expected.hasCome)
      m_complaints += fmt::format("expected, but never came: {}\n", describe(expected.kind, expected.name));
  m_told.clear();
  return takeTrouble();
}

void Watch::onMiss(kv_MissKind kind, const std::string& name) {
  if (kind == kv_MissKind::CONTROL) m_lastControl = name;
  note(Trouble(kind), name);
}

// A control that could not be bound is told twice.
void Watch::onFatal(const std::string& title) {
  // Relies on the miss coming first, as onMiss() then has the control's name.
  if (!title.starts_with("Can't find '" + m_lastControl + "'")) note(Trouble::FATAL, title);
}

void Watch::onUncaught(const std::exception_ptr& error) {
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& caught) {
    note(Trouble::UNCAUGHT, caught.what());
  } catch (...) {
    note(Trouble::UNCAUGHT, "of an unknown class");
  }
}

void Watch::onShown(const std::string& text) {
  constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_";
  // Splits the text into words: "Buy TID_X!" gives "Buy" and "TID_X". After a word that ends the
  // text, end is npos and the next search ends the loop.
  for (auto from = text.find_first_of(LETTERS); from != text.npos;) {
    const auto end = text.find_first_not_of(LETTERS, from);
    if (const std::string word = text.substr(from, end - from); m_constants.contains(word))
      note(Trouble::CONSTANT, word);
    from = text.find_first_of(LETTERS, end);
  }
}
