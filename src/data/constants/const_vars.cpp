#include "data/constants/const_vars.h"

#include "data/constants/const_parser.h"
#include "files/local_storage.h"
#include "files/path_helper.h"

#define KV_VAR(type, name, value) type kv_ConstVars::name = value;
#define KV_FIXED(type, name, value) const type kv_ConstVars::name = value;
#define KV_CHECKED(test, name, value) std::string kv_ConstVars::name = value;
#include "data/constants/const_vars.def"
std::string kv_ConstVars::COMMENT_ = "comments";

namespace {

// It follows the address of a server, which any other text could turn into the address of another one.
bool isWebPath(std::string_view text) { return text.starts_with('/'); }
bool isWebSocketScheme(std::string_view text) { return text == "ws://" || text == "wss://"; }

// It lies beside the local storage, which holds purchases that are under way.
bool isFileName(std::string_view text) {
  return !text.empty() && text.find_first_of("/\\") == text.npos && qd_PathHelper::IsSafeKey(text) &&
         "app-storage:/" + qd_PathHelper::ToLower(text) != kv_LocalStorage::PATH;
}

constexpr kv_Constant constants[] = {
#define KV_VAR(type, name, value) {#name, &kv_ConstVars::name},
#define KV_FIXED(type, name, value) {#name, kv_Constant::Fixed()},
#define KV_CHECKED(test, name, value) {#name, &kv_ConstVars::name, 0, test},
#include "data/constants/const_vars.def"
    {"__COMMENT", &kv_ConstVars::COMMENT_},
};

}  // namespace

std::span<const kv_Constant> kv_ConstParser::Vars() { return constants; }
