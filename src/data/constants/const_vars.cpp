#include "data/constants/const_vars.h"

#include "data/constants/const_parser.h"

#define KV_VAR(type, name, value) type kv_ConstVars::name = value;
#define KV_FIXED(type, name, value) const type kv_ConstVars::name = value;
#include "data/constants/const_vars.def"
std::string kv_ConstVars::COMMENT_ = "comments";

namespace {

constexpr kv_Constant constants[] = {
#define KV_VAR(type, name, value) {#name, &kv_ConstVars::name},
#define KV_FIXED(type, name, value) {#name, kv_Constant::Fixed()},
#include "data/constants/const_vars.def"
    {"__COMMENT", &kv_ConstVars::COMMENT_},
};

}  // namespace

std::span<const kv_Constant> kv_ConstParser::Vars() { return constants; }
