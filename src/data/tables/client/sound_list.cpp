/*
 * Turns sound lists from CSV, XML or binary files into one map from id to sound, and writes that
 * map out again as binary or CSV. Text rows are read into a SoundRow, whose members give the
 * columns, and soundOf then brings them to the precision that binary files can hold; rowOf goes
 * the other way for the CSV writer. Binary rows skip this step and carry whole ids, while text
 * rows hold just the number within their list and get the category added by readKey.
 */
#include "data/tables/client/sound_list.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>

#include "base/bytes.h"
#include "base/debugger.h"
#include "base/maths/math_helper.h"
#include "base/text/string_helper.h"
#include "data/tables/client/client_rows.h"
#include "files/path_helper.h"
#include "files/xml_names.h"
#include "platform/trace.h"

namespace {

constexpr std::uint32_t NO_SOUND = 0xFFFFFFFF;  // how XML files write that a row has no number

// A row as text files hold it.
struct SoundRow {
  double m_fVolume = 1, m_fMinVolume = 0;
  SoundCategoryType m_eCategory;
  int m_nLinkedSoundID = 0;
  double m_fAttenuation_coefficient = 0.01;
  int m_nAttenuation_start_range = 0, m_nAttenuation_end_range = 1024;
  std::string m_strResource;
  int m_nSkipTick = 200;
};

// Binary files keep these numbers in 16 bits, and the game hears no finer steps.
int half(double value) { return int(kv_ToUint(value) & 0xFFFF); }
// Drops what is finer than one step: 0.129 in 100 steps becomes 12 / 100 = 0.12.
double cut(double value, double steps) { return kv_ToInt(value * steps) / steps; }
// Clamps before it cuts, so 1.5 gives 1 and -0.2 gives 0.
double volumeOf(double value) { return cut(std::clamp(value, 0.0, 1.0), 100); }

// What a text file must say to be read as that value: "0.57" would be cut to 0.56.
double uncut(double value, double steps) {
  // A value that survives the cut is kept as it is. Otherwise a tenth of a step is added: 0.57
  // becomes (57 * 10 + 1) / 1000 = 0.571, which is cut to 57 / 100 again.
  return cut(value, steps) == value ? value : (kv_Round(value * steps) * 10 + 1) / (steps * 10);
}

kv_SoundListInfoType soundOf(const SoundRow& row) {
  return {.volume = volumeOf(row.m_fVolume),
          .volumeMin = volumeOf(row.m_fMinVolume),
          .eCategory = half(row.m_eCategory),
          .linkedSoundID = row.m_nLinkedSoundID,
          .attenuationCoefficient = cut(row.m_fAttenuation_coefficient, 10000),
          .attenuationStartRange = half(row.m_nAttenuation_start_range),
          .attenuationEndRange = half(row.m_nAttenuation_end_range),
          .resource = qd_PathHelper::ConvPathFormat(row.m_strResource),
          .skipTick = half(row.m_nSkipTick)};
}

SoundRow rowOf(const kv_SoundListInfoType& sound) {
  return {.m_fVolume = uncut(sound.volume, 100),
          .m_fMinVolume = uncut(sound.volumeMin, 100),
          .m_eCategory = sound.eCategory,
          .m_nLinkedSoundID = sound.linkedSoundID,
          .m_fAttenuation_coefficient = uncut(sound.attenuationCoefficient, 10000),
          .m_nAttenuation_start_range = sound.attenuationStartRange,
          .m_nAttenuation_end_range = sound.attenuationEndRange,
          .m_strResource = sound.resource,
          .m_nSkipTick = sound.skipTick};
}

// Whether the key is a number. Sounds have no names.
bool readKey(std::string_view text, int category, std::uint32_t& id) {
  // The category goes into the high half: the key "7" in category 2 gives 2 * 65536 + 7 = 131079.
  // The id is set even when the key is no number, so callers must go by the result.
  id = qd_MathHelper::MAKE_DWORD(std::uint32_t(category), kv_ToUint(kv_TextNumber(text)));
  if (qd_StringHelper::isDigitNumber(text)) return true;
  platform::trace("the sound \"{}\" has no number and is skipped", text);
  return false;
}

}  // namespace

// Rows are added without emptying the map first, and one read later replaces an earlier one with
// the same id.
void kv_SoundDataParser::Load() {
  for (int category = 0; category < kv_SoundFileCategoryType::MAX; ++category) {
    const auto name = kv_SoundFileCategoryType::names().name(category);
    const kv_Content content = kv_OpenClientTable(fmt::format("data_csv/SoundListInfo_{}.csv", name));
    if (content.csv) DeserializeCSVs(*content.csv, category);
    if (content.xml) DeserializeXMLs(content.xml->document_element(), category);
    if (content.bytes && !DeserializeBinarys(*content.bytes))
      kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, fmt::format("The sound list {} is cut off", name));
  }
}

const kv_SoundListInfoType* kv_SoundDataParser::Get(std::uint32_t id) const {
  const auto found = m_sounds.find(id);
  return found == m_sounds.end() ? nullptr : &found->second;
}

void kv_SoundDataParser::DeserializeCSVs(kv_CSV& csv, int category) {
  for (unsigned line = kv_CSV::SKIP_ROW; line < csv.GetRowCount(); ++line) {
    csv.setLine(line);
    // The key is taken apart from the other cells, as SoundRow has no member for it. A line with
    // an empty key is skipped without a trace.
    const std::string_view key = csv.GetToken();
    std::uint32_t id = 0;
    if (key.empty() || !readKey(key, category, id)) continue;
    SoundRow row;
    kv_Words words(fmt::format("the sound {}", id));
    kv_CsvIn in(csv, words);
    in.read(row);
    if (in.ranPast(line)) platform::trace("the sound {} has too few cells", id);
    m_sounds[id] = soundOf(row);
  }
}

void kv_SoundDataParser::DeserializeXMLs(const pugi::xml_node& root, int category) {
  for (const pugi::xml_node element : root) {
    const std::string_view key = kv_XmlText(element, "Key");
    std::uint32_t id = 0;
    // The marker is compared with the number in the key, not with the id, whose high half is the
    // category.
    if (!readKey(key, category, id) || kv_ToUint(kv_TextNumber(key)) == NO_SOUND) continue;
    SoundRow row;
    kv_ReadClientElement(fmt::format("the sound {}", id), row, element.internal_object());
    m_sounds[id] = soundOf(row);
  }
}

bool kv_SoundDataParser::DeserializeBinarys(std::string_view bytes) {
  kv_ByteReader in(bytes);
  // A failed read ends the loop as well, so a count larger than what the data holds does not keep
  // it running.
  for (std::uint32_t count = in.u32(); count > 0 && in.ok(); --count) {
    const std::uint32_t id = in.u32();
    kv_SoundListInfoType sound{.linkedSoundID = in.i32()};
    sound.volume = std::min(in.u16() / 100.0, 1.0), sound.volumeMin = std::min(in.u16() / 100.0, 1.0);
    sound.attenuationCoefficient = in.i32() / 10000.0;
    // The end range stands before the start range. These reads must keep to the order in which
    // SerializeBinarys writes.
    sound.attenuationEndRange = in.u16(), sound.attenuationStartRange = in.u16();
    sound.skipTick = in.u16(), sound.eCategory = in.u16();
    sound.resource = in.text();
    // Checked after the last field, so a row that the end of the data cuts through is not stored.
    if (in.ok()) m_sounds[id] = std::move(sound);
  }
  return in.ok();
}

std::string kv_SoundDataParser::SerializeBinarys() const {
  kv_ByteWriter out;
  out.u32(std::uint32_t(m_sounds.size()));
  for (const auto& [id, sound] : m_sounds) {
    out.u32(id);
    out.i32(sound.linkedSoundID);
    // Rounding is needed because 0.57 * 100 comes out slightly below 57, and a bare cast would
    // store 56.
    out.u16(std::uint16_t(kv_Round(sound.volume * 100))), out.u16(std::uint16_t(kv_Round(sound.volumeMin * 100)));
    out.i32(kv_ToInt(kv_Round(sound.attenuationCoefficient * 10000)));
    out.u16(std::uint16_t(sound.attenuationEndRange)), out.u16(std::uint16_t(sound.attenuationStartRange));
    out.u16(std::uint16_t(sound.skipTick)), out.u16(std::uint16_t(sound.eCategory));
    out.text(sound.resource);
  }
  return out.bytes;
}

std::string kv_SoundDataParser::SerializeCSVs(int category) const {
  const kv_Members members = kv_TypeOf<SoundRow>();
  std::vector<std::string> header{"Key"};
  for (const kv_Member& member : members) header.push_back(member.name);
  // The lines need CR LF, since kv_OpenClientTable reports a CSV that lost rows without it. The
  // columns follow the members of SoundRow, the type that DeserializeCSVs reads back.
  std::string text = kv_CsvRow(header) + "\r\n";
  for (const auto& [id, sound] : m_sounds) {
    // Undoes readKey: the high half of the id selects the list, and the low half becomes the key.
    if (qd_MathHelper::HIWORD(id) != std::uint32_t(category)) continue;
    const SoundRow row = rowOf(sound);
    kv_CsvOut out{.cells = {std::to_string(qd_MathHelper::LOWORD(id))}};
    out.write(members, &row);
    text += kv_CsvRow(out.cells) + "\r\n";
  }
  return text;
}
