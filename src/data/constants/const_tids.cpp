/*
 * Expands one list twice, into the id variables and into the array that pairs each name with its
 * variable's address, so that the two cannot drift apart.
 */
#include "data/constants/const_tids.h"

#include "data/constants/const_parser.h"

#define KV_TID(name, values) std::uint32_t kv_ConstTIDs::name = 0;
#include "data/constants/const_tids.def"

namespace {

constexpr kv_Constant constants[] = {
#define KV_TID(name, values) {#name, &kv_ConstTIDs::name, values},
#include "data/constants/const_tids.def"
};

}  // namespace

std::span<const kv_Constant> kv_ConstParser::TIDs() { return constants; }
