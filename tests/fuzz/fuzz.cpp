#include <fuzzer/FuzzedDataProvider.h>
#include <gtest/gtest.h>

#include <cstdint>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <random>

#include "platform/files.h"
#include "platform/system/secrets.h"
#include "platform/trace.h"
#include "support/journeys/hostile_server.h"
#include "support/outside_readers.h"

// One reader of outside bytes, fed by the fuzzer, whose options follow:
//   fuzz --reader=map FOLDER -max_total_time=60
// FOLDER keeps what it has found interesting, and begins with the reader's examples. Without arguments the names.

namespace {

// The bytes are the chance by which a hostile server speaks, a few messages at a time. What these do to the client
// stays until the next one, so it may take the inputs before to repeat a failure.
template <HostileServer::Place PLACE>
void hearAnswers(const std::string& bytes) {
  constexpr int INPUTS_A_CLIENT = 1000, MOST_MESSAGES = 8;
  static HostileServer* server;  // the last one stays: the fuzzer ends without a word
  static int inputs = 0;
  if (inputs++ % INPUTS_A_CLIENT == 0) {
    platform::setSecrets(kv_Make<platform::MemorySecrets>());
    delete server;
    server = new HostileServer(PLACE);
  }
  FuzzedDataProvider rest(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
  server->chance = [&](std::size_t limit) { return rest.ConsumeIntegralInRange<std::size_t>(0, limit - 1); };
  server->openScreen();
  const auto& answers = HostileServer::answers();
  for (int messages = 0; messages < MOST_MESSAGES && rest.remaining_bytes() > 0 && server->isThere(); ++messages)
    server->say(*answers[server->chance(answers.size())]);
  server->step();
}

// Each begins with another answer and meets another screen: these are decided by the last bytes.
std::vector<std::string> someAnswers() {
  std::vector<std::string> examples;
  std::mt19937 dice;
  for (int answer = 0; answer < 256; ++answer) {
    std::string& bytes = examples.emplace_back(64, '\0');
    std::ranges::generate(bytes, [&] { return char(dice()); });
    bytes += {char(answer), char(answer)};
  }
  return examples;
}

std::vector<OutsideReader> readers() {
  std::vector<OutsideReader> all(outsideReaders().begin(), outsideReaders().end());
  all.push_back({"answers", hearAnswers<HostileServer::TOWN>, someAnswers});
  all.push_back({"answers in a mission", hearAnswers<HostileServer::MISSION>, someAnswers});
  return all;
}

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
  static const std::vector<OutsideReader> all = readers();
  for (const OutsideReader& reader : all) {
    if (*count == 1) std::puts(std::string(reader.name).c_str());
    if (name.starts_with(OPTION) && reader.name == name.substr(OPTION.size())) chosen = &reader;
  }
  if (!chosen) std::exit(*count > 1);
  if (*count > 2 && (*arguments)[2][0] != '-') addExamples((*arguments)[2]);
  platform::setTrace([](std::string_view) {});  // of all that is wrong with the bytes
  GTEST_FLAG_SET(throw_on_failure, true);       // of the client's robot
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
  chosen->read({reinterpret_cast<const char*>(bytes), size});
  return 0;
}
