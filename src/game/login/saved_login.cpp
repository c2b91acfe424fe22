#include "base/bytes.h"
#include "data/constants/const_vars.h"
#include "game/login/login_helper.h"
#include "objects/client_state.h"
#include "platform/files.h"
#include "platform/system/secrets.h"

namespace qd_LoginHelper {
namespace {

struct Saved {
  int channelType = kv_LoginChannelType::NONE;
  std::uint32_t lastLoginTime = 0;  // only carried along
  std::string loginSkipKey;
  bool isNuvLoggedIn = false;
  bool hasReadInfo = false, hasReadFlag = false;
};
Saved& saved = kv_ClientState<Saved>();

const std::string& keyName() { return kv_ConstVars::LOGINHELPER_FILE_NAME_LOGIN_KEY; }
std::string oldKeyFile() { return "app-storage:/" + keyName(); }
std::string infoFile() { return "app-storage:/" + kv_ConstVars::LOGINHELPER_FILE_NAME_LOGIN_INFO; }
std::string flagFile() { return "app-storage:/" + kv_ConstVars::LOGINHELPER_FILE_NAME_NUV_LOGGED_IN_FLAG; }

}  // namespace

// --- The channel: its type and the time of the last login, four bytes each ---

int ChannelType() {
  if (!saved.hasReadInfo) LoadLoginInfo();
  return saved.channelType;
}

// The file goes with an expired key, and the type in memory stays.
void setChannelType(int type) {
  const bool isNew = std::exchange(saved.channelType, type) != type;
  if (isNew || (type != kv_LoginChannelType::NONE && !platform::fileExists(infoFile()))) SaveLoginInfo();
}

// The file of an earlier run must not take its place at the next read.
void setChannelTypeUnsaved(int type) {
  saved.channelType = type;
  saved.hasReadInfo = true;
}

bool HasLogInChanneInfo() { return saved.channelType != kv_LoginChannelType::NONE; }

void LoadLoginInfo() {
  const std::string bytes = platform::readFile(infoFile()).value_or("");
  kv_ByteReader in(bytes);
  const int type = in.i32();
  const std::uint32_t time = in.u32();
  if (in.ok()) saved.channelType = type, saved.lastLoginTime = time, saved.hasReadInfo = true;
}

void SaveLoginInfo() {
  kv_ByteWriter out;
  out.i32(saved.channelType);
  out.u32(saved.lastLoginTime);
  platform::writeFile(infoFile(), out.bytes);
}

void DeleteLoginInfo(bool force) {
  if (!force && IsGuestLogin()) return;
  saved.channelType = kv_LoginChannelType::NONE;
  saved.lastLoginTime = 0;
  platform::removeFile(infoFile());
}

// --- The key ---

const std::string& LoginSkipKey() {
  if (saved.loginSkipKey.empty()) LoadLoginSkipKey();
  return saved.loginSkipKey;
}

void setLoginSkipKey(std::string key) {
  saved.loginSkipKey = std::move(key);
  SaveLoginSkipKey();
}

// Earlier versions kept it in a plain file.
void LoadLoginSkipKey() {
  if (auto key = platform::secrets().get(keyName())) saved.loginSkipKey = std::move(*key);
  else if (auto plain = platform::readFile(oldKeyFile())) setLoginSkipKey(std::move(*plain));
}

void SaveLoginSkipKey() {
  if (platform::secrets().put(keyName(), saved.loginSkipKey)) platform::removeFile(oldKeyFile());
}

void DeleteLoginSkipKey(bool force) {
  if (!force && IsGuestLogin()) return;
  saved.loginSkipKey.clear();
  platform::secrets().remove(keyName());
  platform::removeFile(oldKeyFile());
  platform::removeFile(infoFile());
}

// --- The operator's flag: a channel type that nobody reads, and one byte ---

bool IsNuvLoggedIn() {
  if (!saved.hasReadFlag) LoadIsNuvLoggedInFlag();
  return saved.isNuvLoggedIn;
}

void SetToNuvLoggedIn() {
  saved.isNuvLoggedIn = true;
  SaveIsNuvLoggedInFlag();
}

void LoadIsNuvLoggedInFlag() {
  const std::string bytes = platform::readFile(flagFile()).value_or("");
  kv_ByteReader in(bytes);
  in.skip(4);
  const bool flag = in.flag();
  if (in.ok()) saved.isNuvLoggedIn = flag, saved.hasReadFlag = true;
}

void SaveIsNuvLoggedInFlag() {
  kv_ByteWriter out;
  out.i32(saved.channelType);
  out.flag(saved.isNuvLoggedIn);
  if (platform::writeFile(flagFile(), out.bytes)) saved.hasReadFlag = true;
}

void DeleteIsNuvLoggedInFlag() {
  saved.isNuvLoggedIn = false;
  platform::removeFile(flagFile());
}

}  // namespace qd_LoginHelper
