/*
 * Fills the shared fishing factors from a client table, either packed floats or CSV, writes them
 * back as floats, and works out level stats and catch marks from them. Reading and writing both
 * walk the members through forEachFactor, which keeps their order the same.
 */
#include "data/tables/world/fishing_factors.h"

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "data/records/record_members.h"
#include "data/tables/client/client_rows.h"
#include "platform/trace.h"

namespace {

// The factor is the fourth cell of its line.
constexpr int CELLS_BEFORE_VALUE = 3;

void forEachFactor(auto& factors, auto use) {
  kv_WithMembers(factors, [&](auto&... factor) { (use(factor), ...); });
}

}  // namespace

FishingFactorTable& FishingFactorTable::INSTANCE() {
  // Never deleted, so it can still be used while the program's statics are destroyed.
  static auto& table = *new FishingFactorTable;
  return table;
}

bool FishingFactorTable::Load(std::string_view path) {
  const kv_Content content = kv_OpenClientTable(path);
  if (content.bytes) return DeserializeBinarys(*content.bytes);
  if (!content.csv) return false;
  bool isWhole = true;
  content.csv->setLine(kv_CSV::SKIP_ROW);
  forEachFactor(static_cast<kv_FishingFactors&>(*this), [&](double& factor) {
    for (int i = 0; i < CELLS_BEFORE_VALUE; ++i) content.csv->GetToken();
    const std::string_view value = content.csv->GetToken();
    // Null data means a missing cell. The loop goes on, so a short CSV still overwrites the
    // factors, unlike short bytes.
    isWhole &= value.data() != nullptr;
    factor = kv_FiniteOrZero(kv_LeadingNumber(value));
  });
  if (!isWhole) platform::trace("{} lacks factors: they are 0 now", path);
  return isWhole;
}

bool FishingFactorTable::DeserializeBinarys(std::string_view bytes) {
  kv_ByteReader in(bytes);
  // Read into a copy first, so that bytes that end halfway cannot leave a mix of old and new
  // factors.
  kv_FishingFactors factors;
  forEachFactor(factors, [&](double& factor) { factor = kv_FiniteOrZero(in.f32()); });
  if (in.ok()) static_cast<kv_FishingFactors&>(*this) = factors;
  return in.ok();
}

std::string FishingFactorTable::SerializeBinarys() const {
  kv_ByteWriter out;
  // Narrowed to float: 0.1 read from CSV comes back slightly different.
  forEachFactor(static_cast<const kv_FishingFactors&>(*this), [&](double factor) { out.f32(float(factor)); });
  return out.bytes;
}

FishingFactorTable::Stats FishingFactorTable::baseStats(int level) const {
  // With a base of 10, a constant of 2 and a step of 0.5, level 3 gives 10 + 3 * 2 * 0.5 = 13.
  return {BASESTAT_CASTING + level * LEVELCONSTANT_CASTING * LEVELUP_CASTING,
          BASESTAT_POWER + level * LEVELCONSTANT_POWER * LEVELUP_POWER,
          BASESTAT_LINESTRENGTH + level * LEVELCONSTANT_LINESTRENGTH * LEVELUP_LINESTRENGTH};
}

FishingFactorTable::Size FishingFactorTable::grade(double size, double smallest, double largest) const {
  // The ratio is a share of the range counted from its top: sizes 100 to 200 and a ratio of 0.25
  // give 175.
  const auto threshold = [&](double ratio) { return std::trunc(smallest + (largest - smallest) * (1 - ratio)); };
  if (size >= threshold(RESULT_SIZERATIO_SPECIAL)) return Size::Special;
  return size >= threshold(RESULT_SIZERATIO_BIG) ? Size::Big : Size::Usual;
}
