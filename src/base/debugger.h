#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>

#include "platform/notifier.h"

struct kv_BugReportCategory {
  enum : int { Resource = 1, System, Packet, Crash, Unknown };
};

// An error that is kept to be shown later.
struct kv_Error {
  std::uint32_t m_nErrorCode = 0;
  std::string m_strError;
};

// Reports what the client cannot recover from, and failures that must not pass unnoticed: an entry in the error log
// and a crash report, within the limits of 100 entries and one report a second, and 16 reports a run. Never raises an
// error itself; the client goes on.
namespace kv_Debugger {

void FatalPrint(int category, std::string_view title, const std::exception* error = nullptr);
void FatalAssert(bool condition, std::string_view message, const std::exception* error = nullptr);

// Inside a catch (...): the error being handled.
void FatalCaught(int category, std::string_view title);

// Diagnostics that stay on this machine: no report holds the extra facts, and the lines are not kept at all.
void SetExtra_Info(std::string key, std::string value);
inline void PrintFile(std::string_view /*message*/) {}

void SetInit();                       // reports name the platform from then on
void SetServer(std::string address);  // where crash reports go, "https://host"; empty: nowhere

inline const kv_EventType<std::string> PRINT_MESSAGE{"print_message"};  // the title of each report
platform::Notifier& notices();

void reset();  // as at the start of the program

}  // namespace kv_Debugger
