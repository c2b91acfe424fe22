#include <cstdint>
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "platform/files.h"
#include "platform/trace.h"
#include "support/outside_readers.h"

// One reader of outside bytes, fed by the fuzzer, whose options follow:
//   fuzz --reader=map FOLDER -max_total_time=60
// FOLDER keeps what it has found interesting, and begins with the reader's examples. Without arguments the names.

namespace {

const OutsideReader* chosen = nullptr;

void addExamples(const std::string& folder) {
  std::filesystem::create_directories(folder);
  for (int i = 0; const std::string& example : chosen->examples())
    platform::writeFile(folder + "/example_" + std::to_string(i++), example);
}

}  // namespace

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments) {
  constexpr std::string_view OPTION = "--reader=";
  const std::string_view name = *count > 1 ? (*arguments)[1] : "";
  for (const OutsideReader& reader : outsideReaders()) {
    if (*count == 1) std::puts(std::string(reader.name).c_str());
    if (name.starts_with(OPTION) && reader.name == name.substr(OPTION.size())) chosen = &reader;
  }
  if (!chosen) std::exit(*count > 1);
  if (*count > 2 && (*arguments)[2][0] != '-') addExamples((*arguments)[2]);
  platform::setTrace([](std::string_view) {});  // of all that is wrong with the bytes
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  chosen->read({reinterpret_cast<const char*>(bytes), size});
  return 0;
}
