/*
 * Opens, reads and writes a layer's document, as XML or as bytes. Each Deserialize or Serialize
 * call ends in read() or write(), which hands one kv_UIRecord to describe() and asks ok() at the
 * end, so the same describing code serves both directions. A layer's describe() picks the XML or
 * the binary frame, deals with the header, then with the kv_CustomIdProvider part and last with
 * the animations. Nested reads share one stack of paths, by which isBeingRead() recognises a
 * document that contains itself.
 */
#include "ui/documents/ui_document.h"

#include <algorithm>
#include <filesystem>
#include <pugixml.hpp>
#include <sstream>
#include <unordered_map>

#include "base/misses.h"
#include "files/engine_file.h"
#include "files/pack_factory.h"
#include "files/path_helper.h"
#include "ui/animation/animation_serializer.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/layer_ui.h"

namespace {

constexpr kv_EngineFormat KUI{.magic = "KUI", .version = "2.0.1", .checksBinaryMagic = true};
constexpr const char* XML_VERSION = "2.0.0";

// Lower case and one path format, so that two spellings of the same path compare equal.
std::string comparable(std::string_view path) { return qd_PathHelper::ToLower(qd_PathHelper::ConvPathFormat(path)); }

std::vector<std::string>& pathsBeingRead = *new std::vector<std::string>;

// The guard takes the path off the stack on every way out. The record has to come in as a
// temporary, built in place: a copy would go on pointing to the failure flag of the record it was
// copied from.
bool read(kv_CoreControl& control, kv_UIRecord record, std::uint32_t version, std::string_view key) {
  struct Reading {
    explicit Reading(std::string_view path) { pathsBeingRead.push_back(comparable(path)); }
    ~Reading() { pathsBeingRead.pop_back(); }
  } const reading(key);
  const kv_Ref held(&control);
  record.version = version;
  record.key = key;
  control.describe(record);
  return record.ok();
}

// A page shows one skin many times, and screens are opened again and again: the latest documents stay at hand.
class LatestDocuments {
 public:
  // A path whose write time cannot be read is opened anew each time and is not kept. Otherwise the
  // kept content serves until the file's write time changes. A failed opening leaves the content
  // empty, so the next call tries again.
  kv_Content open(std::string_view path) {
    const std::string file = kv_PackFactory::INST().GetNativePath(path);
    std::error_code isMissing;
    const auto written = std::filesystem::last_write_time(file, isMissing);
    if (isMissing) return kv_PackFactory::INST().OpenFile(path);
    Document& document = m_documents[file];
    document.lastUse = ++m_uses;
    if (document.content && document.written == written) return document.content;
    document.written = written;
    const kv_Content content = document.content = kv_PackFactory::INST().OpenFile(path);
    // The 65th document pushes out the one with the smallest lastUse. That is not the one just
    // opened, which carries the highest count.
    if (m_documents.size() > MOST) m_documents.erase(std::ranges::min_element(m_documents, {}, lastUse));
    return content;
  }

 private:
  static constexpr std::size_t MOST = 64;
  struct Document {
    std::filesystem::file_time_type written;
    kv_Content content;
    std::uint64_t lastUse = 0;
  };
  static std::uint64_t lastUse(const std::pair<const std::string, Document>& document) {
    return document.second.lastUse;
  }
  std::unordered_map<std::string, Document> m_documents;
  std::uint64_t m_uses = 0;
};

bool write(kv_CoreControl& control, kv_UIRecord record) {
  control.describe(record);
  return record.ok();
}

}  // namespace

// --- Files ---

kv_Content kv_UIDocument::open(std::string_view path) {
  static LatestDocuments& latest = *new LatestDocuments;
  kv_Content content = latest.open(path);
  if (!content) kv_Misses::report(kv_MissKind::FILE, path);
  return content;
}

bool kv_UIDocument::isBeingRead(std::string_view path) { return std::ranges::count(pathsBeingRead, comparable(path)); }

std::string kv_UIDocument::toXml(kv_CoreLayerUI& layer) {
  pugi::xml_document file;
  // A failed write gives an empty string, not half a document.
  if (!layer.SerializeXMLs(file.append_child("kv"))) return {};
  std::ostringstream text;
  file.save(text, "  ");
  return text.str();
}

std::string kv_UIDocument::toBinary(kv_CoreLayerUI& layer) {
  kv_ByteWriter out;
  return layer.SerializeBinarys(out) ? std::move(out.bytes) : std::string();
}

// --- Where reading and writing begin ---

bool kv_CoreControl::Deserialize(const kv_Content& source, std::uint32_t dwVersion, std::string_view key) {
  // XML goes first if the content has both. The byte reader lives only for this call, and no
  // record may keep it longer.
  if (source.xml) return DeserializeXMLs(source.xml->document_element(), dwVersion, key);
  if (!source.bytes) return false;
  kv_ByteReader in(*source.bytes);
  return DeserializeBinarys(in, dwVersion, key);
}

bool kv_CoreControl::DeserializeXMLs(const pugi::xml_node& data, std::uint32_t dwVersion, std::string_view key) {
  return read(*this, kv_UIRecord(kv_UIRecord::READ, data), dwVersion, key);
}

bool kv_CoreControl::DeserializeBinarys(kv_ByteReader& stream, std::uint32_t dwVersion, std::string_view key) {
  return read(*this, kv_UIRecord(stream), dwVersion, key);
}

bool kv_CoreControl::SerializeXMLs(const pugi::xml_node& owner) {
  return write(*this, kv_UIRecord(kv_UIRecord::WRITE, owner));
}

bool kv_CoreControl::SerializeBinarys(kv_ByteWriter& stream) { return write(*this, kv_UIRecord(stream)); }

// --- A layer's document ---

void kv_CoreLayerUI::describe(kv_UIRecord& record) {
  // The copy still shares the reader or writer and the failure flag with the outer record. Only
  // version and layer part ways, so an enclosing document goes on with its own after this one.
  kv_UIRecord document(record);  // version and custom ids are its own
  document.layer = this;
  document.isXml() ? describeXmlDocument(document) : describeBinaryDocument(document);
}

void kv_CoreLayerUI::describeBinaryDocument(kv_UIRecord& record) {
  // A negative result from the header fails the document before a control is touched.
  if (!record.reads()) kv_WriteHeader(KUI, record.out());
  else if (kv_ReadHeader(KUI, record.in(), record.version) < 0) return record.fail();
  kv_CustomIdProvider::describe(record);
  if (record.ok()) kv_AnimationSerializer::describe(record, *this);
}

// Unlike the engine's other files, a document may stand inside another and may lack its body.
void kv_CoreLayerUI::describeXmlDocument(kv_UIRecord& record) {
  pugi::xml_node header = record.child("header").xml();
  if (record.reads()) {
    // A missing header gives an empty node and so an empty text, which does not match the magic
    // either.
    if (header.child_value("magiccode") != KUI.magic) return record.fail();
    record.version = qd_ResourceHelper::ConvVerToUint(header.child_value("version"));
  } else {
    // An element called Component keeps its name; one of any other name becomes "kv".
    if (record.xml().name() != std::string_view("Component")) record.xml().set_name("kv");
    header.append_child("magiccode").text().set(std::string(KUI.magic).c_str());
    header.append_child("version").text().set(XML_VERSION);
  }
  kv_UIRecord body = record.child("body");
  // Without a body the fields are taken from the document's own element, and no animations are
  // described.
  if (body.isAbsent()) return kv_CoreControl::describe(record);
  kv_CustomIdProvider::describe(body);
  if (body.ok()) kv_AnimationSerializer::describe(body, *this);
}
