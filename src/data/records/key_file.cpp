/*
 * Fills the name table of one kind of content id from a CSV table, an XML schema or a binary list,
 * and writes such a binary list. The kind gives two possible paths, chosen() picks one by the
 * state of the packs, and kv_ReadKeys goes by the form of the loaded content. Its readers pass
 * their entries through add(), which keeps "None" at 0.
 */
#include "data/records/key_file.h"

#include <algorithm>
#include <pugixml.hpp>
#include <vector>

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "files/content.h"
#include "files/domain.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"

namespace {

// Kinds whose key file is not named after them.
constexpr struct {
  int kind;
  std::string_view name;
} OTHER_NAMES[] = {
    {CIDType::FellowCID, "FellowNPC"},
    {CIDType::MonsterCID, "MonsterEx"},
    {CIDType::ItemCID, "ItemBase"},
    {CIDType::MissionCID, "MissionEx"},
    {CIDType::ZoneCID, "ZoneEx"},
    {CIDType::NpcInterractionCID, "NPCInteraction"},
    {CIDType::MissionRewardCID, "MissionRewardEx"},
    {CIDType::ActConditionFuncCID, "ActCondition"},
    {CIDType::NaviNodeCID, "Navi"},
    {CIDType::FriendCodeRewardInfoCID, "FriendCodeReward"},
    {CIDType::TotemInfoCID, "Totem"},
};

// The code switches HUD layouts by number, so their ids are its own and not the file's.
void add(int kind, std::string_view name, int id, kv_KeyParser& names) {
  // "None" is already in as 0, and a later id would replace that, so a row of this name is passed
  // over.
  if (!name.empty() && name != "None") names.add(name, kind == CIDType::HUDCID ? HUDCID::names().value(name, 0) : id);
}

bool readCsv(int kind, kv_CSV& csv, kv_KeyParser& names) {
  csv.setLine(0);
  const std::string_view title = csv.GetToken();
  const bool hasIndex = kv_KeyFileOf(kind).hasIndex && (title.empty() || qd_PathHelper::ToLower(title) == "index");
  for (unsigned line = kv_CSV::SKIP_ROW; line < csv.GetRowCount(); ++line) {
    csv.setLine(line);
    const std::string_view first = csv.GetToken();
    if (!hasIndex) add(kind, first, int(line) - 1, names);
    else if (csv.Line() == line) add(kind, csv.GetToken(), kv_LeadingInt(first), names);
  }
  return true;
}

// A schema: the type's name stands in front of each id, "SkillCID_12".
bool readXml(int kind, const pugi::xml_document& xml, kv_KeyParser& names) {
  // Matches the end of the tag, so a namespace prefix as in xs:simpleType does not matter.
  const auto child = [](pugi::xml_node parent, std::string_view name) {
    return parent.find_child([&](pugi::xml_node node) { return std::string_view(node.name()).ends_with(name); });
  };
  const pugi::xml_node type = child(xml.document_element(), "simpleType"), list = child(type, "restriction");
  // The 1 is for the underscore: SkillCID has 8 letters, so the number in SkillCID_12 starts at 9.
  // Below, min() keeps substr() from throwing on a shorter id.
  const std::size_t prefix = std::string_view(type.attribute("name").value()).size() + 1;
  for (const pugi::xml_node entry : list) {
    const std::string_view id = entry.attribute("id").value();
    add(kind, entry.attribute("value").value(), kv_LeadingInt(id.substr(std::min(prefix, id.size()))), names);
  }
  return bool(list);
}

bool readBinary(int kind, std::string_view bytes, kv_KeyParser& names) {
  kv_ByteReader in(bytes);
  for (std::size_t count = in.count(in.u32(), 6); count > 0; --count) {
    const std::string_view name = in.text();
    const int id = in.i32();
    // A reader that has run out gives zeros, so a cut-off entry is not added. Those before it stay
    // in names, though the result is false.
    if (in.ok()) add(kind, name, id, names);
  }
  return in.ok();
}

}  // namespace

// Kinds from SoundCID on have no names, so a new kind with names must stand before it in CIDType.
bool kv_HasNames(int kind) { return kind >= 0 && kind < CIDType::SoundCID; }

kv_KeyFile kv_KeyFileOf(int kind) {
  std::string name(CIDType::names().name(kind));
  // Cuts off "CID": SkillCID gives data_csv/SkillCID.csv and data_csv/SkillInfo.csv. With fewer
  // than three letters the size would wrap round and resize() throw.
  name.resize(name.size() - 3);
  for (const auto& other : OTHER_NAMES)
    if (other.kind == kind) name = other.name;
  return {"data_csv/" + name + "CID.csv", "data_csv/" + name + "Info.csv", kind != CIDType::FriendCodeRewardInfoCID};
}

// A table in the folders goes before a patched key file, or its new rows would have no ids. But where a patch brings
// the table, too, and not as text, only the key file has its names.
const std::string& kv_KeyFile::chosen() const {
  // The result refers to a member, so the kv_KeyFile must outlive it.
  kv_PackFactory& packs = kv_PackFactory::INST();
  if (!packs.hasPatchInfo(qd_PathHelper::ConvPathFormat(keys)) || packs.Mode() == kv_PackFactory::ONLY_ACCESS_FILE)
    return info;
  const bool isInFolders = kv_DOMAIN::FindFile(qd_PathHelper::ConvPathFormat(info)) != nullptr;
  const bool hasNames = packs.GetPatchFileType(info) == kv_EPatchFileType::CSV;
  return packs.Mode() != kv_PackFactory::ONLY_ACCESS_PATCH && isInFolders && hasNames ? info : keys;
}

bool kv_ReadKeys(int kind, const kv_Content& content, kv_KeyParser& names) {
  names.add("None", 0);
  if (content.csv) return readCsv(kind, *content.csv, names);
  if (content.xml) return readXml(kind, *content.xml, names);
  return content.bytes && readBinary(kind, *content.bytes, names);
}

std::string kv_WriteKeys(const kv_KeyParser& names) {
  std::vector<std::pair<int, std::string_view>> entries;
  names.forEach([&](std::string_view name, int id) { entries.emplace_back(id, name); });
  // The id leads each pair, so the bytes do not depend on the order in which forEach() gives the
  // names.
  std::ranges::sort(entries);
  kv_ByteWriter out;
  out.u32(std::uint32_t(entries.size()));
  for (const auto& [id, name] : entries) out.text(name), out.i32(id);
  return out.bytes;
}
