/*
 * The command line of the tool: it reads the options, loads the data once and then runs a single
 * command on it. run takes the options off the front of the arguments, checks how many are left,
 * and hands over to a printing function whose result becomes the exit code. That code is 0 when
 * all is well, 1 when something is wrong or missing, and 2 for a wrong call. Errors thrown on the
 * way end in main, which prints them and returns 1.
 */
#include <fmt/format.h>

#include <chrono>
#include <filesystem>
#include <stdexcept>

#include "data/data_factory.h"
#include "forged_sample.h"
#include "tables/checks.h"
#include "tables/game_data.h"

// Shows the game's static data as the client loads it, and finds what is wrong in it.

namespace {

int usage() {
  fmt::print(stderr,
             "tables                    every table with its rows and the time that reading took\n"
             "tables --names KIND       the names of a kind of id: SkillCID\n"
             "tables --texts            ids that have no text, and texts that lack a place for a value\n"
             "tables --check            unknown words, missing rows, texts and files, values that do not fit\n"
             "\nBefore any of these: --content FOLDER (else the sample, made anew from ./sample), --storage FOLDER\n"
             "with installed patches, --log for everything that the client writes meanwhile\n");
  return 2;
}

// Any line is a finding, so the exit code is 1 unless the list is empty. The count is printed in
// both cases.
int print(const std::vector<std::string>& lines, const char* what) {
  for (const std::string& line : lines) fmt::print("{}\n", line);
  fmt::print("{} {}\n", lines.size(), what);
  return lines.empty() ? 0 : 1;
}

int printTables(double startTime) {
  int tables = 0, rows = 0;
  for (std::size_t i = 0; i < kv_DataFactory::catalogue().size(); ++i) {
    const kv_TableEntry& entry = kv_DataFactory::catalogue()[i];
    // The catalogue and the loaded tables share their index. A null table could not be loaded; it
    // gets a line too but does not count in the sums.
    const kv_CoreParser* table = kv_DataFactory::table(i);
    const std::string_view kind = CIDType::names().name(entry.form.kind);
    if (table) fmt::print("{:28} {:24} {:6} rows {:8.2f} ms\n", entry.name, kind, table->Count(), table->readingTime);
    else fmt::print("{:28} {:24} missing or broken\n", entry.name, kind);
    tables += table != nullptr, rows += table ? table->Count() : 0;
  }
  fmt::print("{} of {} tables, {} rows; all data in {:.0f} ms\n", tables, kv_DataFactory::catalogue().size(), rows,
             startTime);
  if (tables == int(kv_DataFactory::catalogue().size())) return 0;
  fmt::print("--check tells why some are missing\n");
  return 1;
}

int printNames(const std::string& kind) {
  const int value = CIDType::names().value(kind);
  // A negative value means that no kind has this name. It must stop here, before it is used to
  // pick a key table.
  if (value < 0) throw std::runtime_error(fmt::format("there is no kind of id {}", kind));
  const kv_KeyParser& names = kv_KeyTable(value);
  names.forEach([](std::string_view name, int id) { fmt::print("{:6} {}\n", id, name); });
  return names.count() > 0 ? 0 : 1;
}

int run(std::vector<std::string> arguments) {
  std::string content, storage;
  bool log = false;
  // Options are read until the first argument that is none: "--log --content data --check" leaves
  // just "--check". They must therefore stand before the command.
  for (; !arguments.empty(); arguments.erase(arguments.begin())) {
    if (arguments[0] == "--log") log = true;
    else if (arguments.size() > 1 && (arguments[0] == "--content" || arguments[0] == "--storage")) {
      (arguments[0] == "--content" ? content : storage) = std::filesystem::absolute(arguments[1]).string();
      // Removes the option's name; the loop's own step then removes the folder behind it.
      arguments.erase(arguments.begin());
    } else break;
  }
  const std::string command = arguments.empty() ? "" : arguments[0];
  // Counts the command itself: "--names" comes with a kind and makes 2, any other command 1, and
  // no command 0.
  const std::size_t wanted = command.empty() ? 0 : command == "--names" ? 2 : 1;
  if (arguments.size() != wanted) return usage();

  // Only a folder that was given is tested. The sample is made before the clock starts, so its
  // making is not in the time shown.
  if (content.empty()) content = forgedSample();
  else if (!std::filesystem::is_directory(content)) throw std::runtime_error("there is no folder " + content);
  const auto begin = std::chrono::steady_clock::now();
  // The result is not needed here: tables that are missing show up in what the commands print.
  loadGameData(content, storage);
  const double time = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count();
  // Goes to stderr, so that the output of the command stays clean when it is sent to a file.
  if (log) fmt::print(stderr, "{}\n", fmt::join(loadingLog(), "\n"));

  if (command.empty()) return printTables(time);
  if (command == "--names") return printNames(arguments[1]);
  if (command == "--texts") return print(checkTexts(), "texts are wrong");
  if (command == "--check") return print(checkTables(), "things are wrong");
  // A single unknown word passes the count above and gets here only after loading.
  return usage();
}

}  // namespace

int main(int argc, char** argv) {
  try {
    return run({argv + 1, argv + argc});
  } catch (const std::exception& error) {
    fmt::print(stderr, "tables: {}\n", error.what());
    return 1;
  }
}
