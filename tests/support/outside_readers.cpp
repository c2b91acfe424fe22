/*
 * Pairs readers of outside bytes with functions that make sound examples for them, in the one
 * table that outsideReaders hands out. Examples come from the smallest sample files, from objects
 * written out on the spot, or from literals. The readers drop what the parsers return. Where one
 * reader covers several tables, the leading bytes of the input choose among them, and the examples
 * carry those bytes too. Parsers that open their file themselves get the input through a folder
 * that becomes the storage folder.
 */
#include "support/outside_readers.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <pugixml.hpp>

#include "base/bytes.h"
#include "data/constants/const_parser.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/records/key_file.h"
#include "data/tables/characters/fellow_formation.h"
#include "data/tables/client/sound_list.h"
#include "data/tables/client/word_filter.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "data/tables/world/fishing_factors.h"
#include "data/tables/world/foreground_table.h"
#include "data/text_l10n.h"
#include "effect/seq_file.h"
#include "engine/remote_config.h"
#include "files/bmp_decoder.h"
#include "files/content.h"
#include "files/csv.h"
#include "files/local_storage.h"
#include "files/patch_records.h"
#include "files/sound_decoder.h"
#include "forged_sample.h"
#include "fresh_folder.h"
#include "model/equip.h"
#include "model/equip_args.h"
#include "model/material.h"
#include "model/material_set.h"
#include "model/mesh_ani_file.h"
#include "model/model_file.h"
#include "platform/connections/web_socket_frames.h"
#include "platform/deflate.h"
#include "platform/files.h"
#include "platform/pictures/bitmap.h"
#include "platform/pictures/movie.h"
#include "platform/text/text_html.h"
#include "platform/web/page.h"
#include "protocol/frame.h"
#include "protocol/web_answer.h"
#include "ui/controls/slice_templates.h"
#include "ui/core/control_factory.h"
#include "ui/documents/ui_document.h"
#include "ui/screens/layer_ui.h"
#include "world/maps/collision_grid.h"
#include "world/maps/entity_layers.h"
#include "world/maps/environment_file.h"

namespace {

using Examples = std::vector<std::string>;

// --- Examples ---

// The smallest files of the sample with one of these ends.
Examples files(std::initializer_list<std::string_view> ends) {
  // Counts over all ends together, so many small files with one end can crowd out those with
  // another.
  constexpr std::size_t MOST = 12;
  std::vector<std::pair<std::uintmax_t, std::string>> found;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(forgedSample()))
    for (const std::string_view end : ends)
      if (entry.is_regular_file() && entry.path().string().ends_with(end))
        found.emplace_back(entry.file_size(), entry.path().string());
  // Sorts by size and then by path, so that the choice does not hang on the order in which the
  // folder is walked.
  std::ranges::sort(found);
  if (found.size() > MOST) found.resize(MOST);
  Examples examples;
  for (const auto& [size, path] : found) examples.push_back(platform::readFile(path).value());
  return examples;
}

// A file in its other form as well.
template <class File>
Examples bothForms(std::initializer_list<std::string_view> ends) {
  Examples examples = files(ends);
  // Walks a copy, because push_back below may move the strings of the vector that it extends.
  for (const std::string& bytes : Examples(examples)) {
    std::string message;
    kv_Content content;
    if (bytes.starts_with('<')) content.xml = kv_ParseXml(bytes, message);
    else content.bytes = std::make_shared<const std::string>(bytes);
    // A result of 0 means that the file was read. XML then adds its binary form, and binary its
    // XML; an example that cannot be read stays, but adds nothing.
    if (File file; file.read(content) == 0) examples.push_back(bytes.starts_with('<') ? file.toBinary() : file.toXml());
  }
  return examples;
}

// --- Readers ---

kv_Content contentOf(const std::string& bytes) {
  // The decoded text decides on the form, but kv_Decode gets the bytes as they came. Damaged input
  // can leave the content without XML, so the readers test for that before they use it.
  const bool isXml = kv_DecodeText(bytes).starts_with('<');
  std::string message;
  return kv_Decode(bytes, {.fileType = isXml ? kv_EPatchFileType::XML : kv_EPatchFileType::XMLBIN}, message);
}

template <class File>
void readFile(const std::string& bytes) {
  // A new File for each input, so that nothing is carried over from the one before and a failure
  // can be repeated from its bytes alone.
  File().read(contentOf(bytes));
}

// Deflated data that holds the bytes as they are, in blocks of what two bytes can count: to compress each input would
// take most of the time.
std::string packed(std::string_view bytes) {
  constexpr std::size_t MOST = 0xFFFF;
  kv_ByteWriter out;
  // The body runs at least once, so empty input still gives one block, the last, with length 0 and
  // complement 0xFFFF. Without it the stream would have no end mark.
  do {
    const std::string_view block = bytes.substr(0, MOST);
    bytes.remove_prefix(block.size());
    // The first byte is 1 on the last block and 0 before it, which is right only because the
    // prefix has been removed already. The length and its complement follow. 70000 bytes become a
    // block of 65535 marked 0 and one of 4465 marked 1, each with five bytes in front.
    out.u8(bytes.empty()), out.u16(std::uint16_t(block.size())), out.u16(std::uint16_t(~block.size()));
    out.bytes += block;
  } while (!bytes.empty());
  return out.bytes;
}

template <class Record>
void readDeflated(const std::string& bytes) {
  // Packed, the input passes the decompression unharmed and reaches the parser behind it; as it
  // is, it puts the decompression itself to the test.
  Record::read(packed(bytes));
  Record::read(bytes);
}
template <class Record>
Examples inflatedExample(Record record) {
  // Takes off the compression that write() applies, since readDeflated packs its input again. A
  // changed byte then strikes the record and not the compressed stream.
  return {platform::inflate(record.write()).value()};
}
const kv_FileHistoryInfo LISTED{
    .key = "media/a.png", .version = 2, .patchMode = kv_EPatchMode::Edit, .compressedSize = 9};

// The first two bytes choose the table.
void readTable(const std::string& bytes) {
  if (bytes.size() < 2) return;
  const auto catalogue = kv_DataFactory::catalogue();
  // The low byte comes first, and the remainder keeps the index within the catalogue: bytes 44 and
  // 1 give 44 + 256 = 300, which in a catalogue of 200 is entry 100. Without the casts a char
  // above 127 could count as negative.
  const auto& entry = catalogue[std::size_t(std::uint8_t(bytes[0]) + 256 * std::uint8_t(bytes[1])) % catalogue.size()];
  const std::string file = bytes.substr(2);
  std::string message;
  if (file.starts_with('<')) {
    if (const auto xml = kv_ParseXml(file, message)) entry.make(entry.form)->readXml(xml->internal_object());
    // Input that starts like XML ends here even if it does not parse. Other input goes to both the
    // binary and the CSV reader, each with a table of its own.
    return;
  }
  entry.make(entry.form)->readBinary(file);
  if (const auto content = kv_Decode(file, {.fileType = kv_EPatchFileType::CSV}, message); content.csv)
    entry.make(entry.form)->readCsv(*content.csv);
}
Examples tables() {
  Examples examples;
  for (std::size_t i = 0; i < kv_DataFactory::catalogue().size(); ++i) {
    const kv_TableEntry& entry = kv_DataFactory::catalogue()[i];
    const auto file = platform::readFile(forgedSample() + "/" + entry.path());
    // A table without a file in the sample has no example, but still takes up its index.
    if (!file) continue;
    // The reverse of the choice in readTable: entry 300 gets the bytes 44 and 1. Two bytes suffice
    // for 65536 entries.
    const std::string place{char(i % 256), char(i / 256)};
    // Cuts at the first line break from byte 2000 on, so that the last row stays whole: with a
    // break at 2040, 2040 bytes remain. A shorter file, or one without a later break, is kept to
    // its end, since the outer min also catches a search that finds nothing.
    const auto end = std::min(file->find("\r\n", std::min(file->size(), std::size_t(2000))), file->size());
    examples.push_back(place + file->substr(0, end) + "\r\n");
    // Skips the two bytes of the place, which are no part of the table. The binary example is made
    // from the same shortened rows, and only if they can be read.
    kv_CSV csv(examples.back().substr(2));
    if (const auto table = entry.make(entry.form); table->readCsv(csv))
      examples.push_back(place + table->writeBinary());
  }
  return examples;
}

void readNames(const std::string& bytes) {
  std::string message;
  // The bytes are taken for each form in turn, whatever they look like, with a new parser each
  // time so that the names of one form do not mix with those of the next.
  for (const auto form : {kv_EPatchFileType::CSV, kv_EPatchFileType::XML, kv_EPatchFileType::XMLBIN}) {
    kv_KeyParser names;
    kv_ReadKeys(CIDType::SkillCID, kv_Decode(bytes, {.fileType = form}, message), names);
  }
}

void readSoundList(const std::string& bytes) {
  // The binary and the CSV reader both get the whole input, each on a parser of its own.
  kv_SoundDataParser().DeserializeBinarys(bytes);
  kv_CSV csv(bytes);
  kv_SoundDataParser().DeserializeCSVs(csv, 0);
}

void readTexts(const std::string& bytes) {
  kv_TextL10N texts;
  const kv_Content content = contentOf(bytes);
  if (content.xml) texts.DeserializeXMLs(content.xml->document_element());
  if (content.bytes) texts.DeserializeBinarys(*content.bytes);
}

void readConstants(const std::string& bytes) { kv_ConstParser::LoadFromBuffer(kv_ConstParser::Vars(), bytes); }

void readEnvironment(const std::string& bytes) {
  if (const auto content = contentOf(bytes); content.xml)
    kv_EnvironmentFile().DeserializeXMLs(content.xml->document_element());
}

// For a reader that opens its file itself: the bytes become one, and its path comes back. It is not replaced safely,
// which would wait for the disk.
std::string stored(const char* name, const std::string& bytes) {
  // Made at the first call and kept for the rest of the run, so later inputs under the same name
  // overwrite the file instead of piling up.
  static const FreshFolder folder;
  // Set anew at each call, because the path that comes back is relative to the storage folder, and
  // another may have been set since. It stays set after the return.
  platform::setStorageFolder(folder.path());
  // The stream is a temporary and closes at the end of this statement, so the bytes are written
  // out before a reader gets the path.
  std::ofstream(folder.path() + "/" + name, std::ios::binary) << bytes;
  return std::string("app-storage:/") + name;
}
std::string storedTable(const std::string& bytes) {
  return stored(bytes.starts_with('<') ? "table.xml" : "table.csv", bytes);
}

template <class Table>
void loadTable(const std::string& path) {
  // Gives tables of unrelated types one signature, so that their loaders fit into the array below.
  Table().Load(path);
}
struct ClientTable {
  std::string_view file;
  void (*load)(const std::string& path);
};
// The position in this array is what the first byte of an input stands for. Adding or moving a row
// makes saved inputs reach other tables.
constexpr ClientTable CLIENT_TABLES[] = {
    {"VelementalHitTable.csv", loadTable<kv_VelementalHitTable>},
    {"VhitSoundEffectTable.csv", loadTable<kv_VhitSoundEffectTable>},
    {"FellowFormation.csv", loadTable<kv_FellowFormationTable>},
    {"FishingFactorTable.csv", loadTable<FishingFactorTable>},
    {"ConstantInfo.csv", loadTable<kv_ConstantTable>},
    {"ElementalTable.csv", loadTable<kv_ElementalTable>},
    {"SynastryTable.csv", loadTable<kv_SynastryTable>},
    {"AllianceTable.csv", loadTable<kv_AllianceTable>},
    {"StateTable.csv", loadTable<kv_StateTable>},
    {"TargetingElementalTable.csv", loadTable<kv_TargetingElementalTable>},
    {"TargetingRoleTable.csv", loadTable<kv_TargetingRoleTable>},
};

// The first byte chooses the table.
void readClientTable(const std::string& bytes) {
  if (bytes.empty()) return;
  // With eleven tables, a first byte of 13 leaves 2 and so loads the third, FellowFormation.csv.
  // The rest of the input is the file.
  CLIENT_TABLES[std::uint8_t(bytes[0]) % std::size(CLIENT_TABLES)].load(storedTable(bytes.substr(1)));
}
Examples clientTables() {
  Examples examples;
  // The distance from the start of the array is the byte that leads back to this table. The slash
  // before the name demands the whole file name: without it, "ElementalTable.csv" would also match
  // "TargetingElementalTable.csv". A table that the sample lacks makes at(0) throw.
  for (const ClientTable& table : CLIENT_TABLES)
    examples.push_back(char(&table - CLIENT_TABLES) + files({'/' + std::string(table.file)}).at(0));
  return examples;
}

void readWordList(const std::string& bytes) {
  const WordFilter filter = WordFilter::fromFile(stored("table.csv", bytes));
  bool isSlang = false;
  // The list is also the text that is searched, so its own words have a chance to be found and
  // masked.
  filter.find(bytes), filter.mask(bytes, isSlang);
}

void readLocalStorage(const std::string& bytes) {
  // The storage is given no path and finds its file by this name, so the bytes must lie there
  // before it is made.
  stored("ldb.dat", bytes);
  kv_Make<kv_LocalStorage>()->dispose();
}
Examples localStorages() {
  // Starts from an empty file, or the contents of an earlier input would get into the example.
  const std::string path = stored("ldb.dat", "");
  const auto storage = kv_Make<kv_LocalStorage>();
  storage->Set(1, 0, "text"), storage->Set(2, 7, 0.5), storage->Set(2, 8, true);
  storage->Set(3, 0, kv_LocalStorage::Purchases{{"a", "b", "c"}});
  // Flushed before the file is read back below, since the values set so far need not have reached
  // it.
  storage->Flush(), storage->dispose();
  return {platform::readFile(path).value()};
}

void readEffectTable(const std::string& bytes) {
  // Runs on XML input too, which the binary reader must refuse by itself.
  kv_VcommonEffectTable().DeserializeBinarys(bytes);
  if (const auto content = contentOf(bytes); content.xml)
    kv_VcommonEffectTable().DeserializeXMLs(content.xml->document_element());
}
Examples effectTables() {
  Examples examples = files({"vcommoneffecttable.xml"});
  kv_VcommonEffectTable table;
  table.DeserializeXMLs(contentOf(examples.at(0)).xml->document_element());
  // The binary example is written from the table just read, as the sample is only searched for the
  // XML.
  examples.push_back(table.SerializeBinarys());
  return examples;
}

void readForegrounds(const std::string& bytes) {
  if (const auto content = contentOf(bytes); content.xml)
    kv_ForeGroundTable().DeserializeXMLs(content.xml->document_element());
}

void readSlices(const std::string& bytes) {
  // Each child of the root is read as a template of its own, into a new object.
  if (const auto content = contentOf(bytes); content.xml)
    for (const pugi::xml_node& element : content.xml->document_element()) kv_Slice9PanelInfo().DeserializeXMLs(element);
}

void readPartsSlots(const std::string& bytes) {
  std::string message;
  for (const auto form : {kv_EPatchFileType::CSV, kv_EPatchFileType::XML})
    kv_PartsSlots::read(kv_Decode(bytes, {.fileType = form}, message));
}

void readGrid(const std::string& bytes) {
  kv_CollisionGrid grid({512, 512});
  grid.read(std::span(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()), "");
}

void readScreen(const std::string& bytes) {
  const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
  layer->Deserialize(contentOf(bytes));
  // Disposed of whether or not the input could be read, so that layers do not pile up over many
  // inputs.
  layer->dispose();
}
Examples screens() {
  Examples examples = files({".ui.xml"});
  // A copy again, since the loop adds to the examples. Only a layer that could be read is written
  // out as binary.
  for (const std::string& xml : Examples(examples)) {
    const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
    if (layer->Deserialize(contentOf(xml))) examples.push_back(kv_UIDocument::toBinary(*layer));
    layer->dispose();
  }
  return examples;
}

void readPicture(const std::string& bytes) {
  std::string message;
  platform::decodeImage({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
  kv_DecodeBmp(bytes, message);
}

void readSound(const std::string& bytes) {
  std::string message;
  kv_DecodeSound(bytes, message);
}

void readMovie(const std::string& bytes) {
  std::string whyNot;
  const auto movie = platform::openMovie(std::make_shared<const std::string>(bytes), whyNot);
  if (!movie) return;
  movie->sound();
  // Stops after ten pictures, so that a long movie does not take up the time for other inputs.
  for (int pictures = 0; pictures < 10 && movie->next(0); ++pictures) {
  }
}

void readFrames(const std::string& bytes) {
  std::string_view rest = bytes;
  // kv_TakeFrame moves rest past the frame that it returns. The loop ends at the first frame that
  // is not whole, be it cut short or damaged.
  for (kv_Frame frame = kv_TakeFrame(rest); frame.state == kv_Frame::Whole; frame = kv_TakeFrame(rest))
    for (const auto direction : {kv_MessageId::ToClient, kv_MessageId::ToServer})
      if (const auto* type = kv_FindMessageType({direction, frame.number})) {
        // The number alone does not name a message: it is looked up for both directions, and the
        // same body is read as each type found. Only a message that was read is copied from its
        // view.
        kv_NetPacket packet(*type);
        if (packet.ref().Read(frame.body)) kv_NetPacket(packet.view());
      }
}
Examples frames() {
  Examples examples;
  for (const kv_MessageType& type : kv_MessageTypes()) {
    // One frame for each message type, with the fields as a new packet has them. Types that cannot
    // be framed so are left out.
    kv_ByteWriter out;
    if (kv_AppendFrame(out, kv_NetPacket(type).view())) examples.push_back(out.bytes);
  }
  return examples;
}

void readWebSocket(const std::string& bytes) {
  for (const auto end : {platform::WebSocketFrames::Client, platform::WebSocketFrames::Server}) {
    // Both strings are made anew for each end, because the frames work on them in place and the
    // first end would leave little for the second.
    std::string incoming = bytes, outgoing;
    platform::WebSocketFrames frames(end, incoming, outgoing);
    while (frames.turn() && !incoming.empty()) {
    }
  }
}
Examples webSocketFrames() {
  std::string incoming, outgoing;
  platform::WebSocketFrames frames(platform::WebSocketFrames::Server, incoming, outgoing);
  frames.send("a text"), frames.turn(), frames.close();
  return {outgoing};
}

void askAll(const kv_WebValue& value, int depth = 0) {
  // Asks for each kind of value, whatever the value holds, as a caller that expects another type
  // would.
  value.text(), value.decoded(), value.integer(), value.isPresent();
  // Names are followed even where they are absent, so only the depth ends the recursion. Values at
  // depth 4 are still asked but not entered: by names alone that makes 1 + 3 + 9 + 27 + 81 = 121
  // values.
  for (const char* name : {"payload", "list", "id"})
    if (depth < 4) askAll(value[name], depth + 1);
  for (const kv_WebValue& item : value.items())
    if (depth < 4) askAll(item, depth + 1);
}
void readAnswer(const std::string& bytes) {
  const kv_WebAnswer answer(bytes);
  if (answer.succeeded()) askAll(answer.payload());
}

void readRichText(const std::string& bytes) { platform::readHtml(bytes, {}); }

void readPage(const std::string& bytes) {
  const auto page = kv_Make<platform::web::Page>(bytes, "http://127.0.0.1:1/", false);
  // Laid out as well, since making the page does not yet put its contents to the size of a view.
  page->layOut(320, 200);
}

}  // namespace

std::span<const OutsideReader> outsideReaders() {
  // Static, because the span that is returned points into it. The examples are functions and not
  // lists, so the sample is searched only for the readers whose examples are asked for.
  static const OutsideReader READERS[] = {
      {"animation", readFile<kv_MeshAniFile>, [] { return bothForms<kv_MeshAniFile>({".ani"}); }},
      {"model", readFile<kv_ModelFile>,
       [] {
         return bothForms<kv_ModelFile>({".bin", ".bin.xml"});
       }},
      {"material", readFile<kv_MaterialFile>,
       [] {
         return bothForms<kv_MaterialFile>({".mat.xml", ".mat"});
       }},
      {"material set", readFile<kv_MaterialSetFile>, [] { return bothForms<kv_MaterialSetFile>({".set.xml"}); }},
      {"equipment", readFile<kv_EquipFile>, [] { return bothForms<kv_EquipFile>({".equip.xml"}); }},
      {"effect", readFile<kv_SeqEffFile>, [] { return bothForms<kv_SeqEffFile>({".eff"}); }},
      {"map", readFile<kv_MapFile>, [] { return files({".map"}); }},
      {"entities", readFile<kv_MapEntityLayerPack>, [] { return files({".entities"}); }},
      {"environment", readEnvironment,
       [] {
         return files({".env.xml", ".environment.xml"});
       }},
      {"collision", readGrid, [] { return files({".collision"}); }},
      {"table", readTable, tables},
      {"client table", readClientTable, clientTables},
      {"word list", readWordList, [] { return files({"ngwordlist.csv"}); }},
      {"local storage", readLocalStorage, localStorages},
      {"effect table", readEffectTable, effectTables},
      {"foregrounds", readForegrounds, [] { return files({"foreground_table.xml"}); }},
      {"slice templates", readSlices, [] { return files({"slice_template02.xml"}); }},
      {"parts slots", readPartsSlots, [] { return files({"partsslottable.csv"}); }},
      {"names", readNames, [] { return Examples{"index,key\r\nint,text\r\n1,slash\r\n"}; }},
      {"sound list", readSoundList, [] { return files({"SoundListInfo_Common.csv"}); }},
      {"texts", readTexts, [] { return files({"texts.xml"}); }},
      {"constants", readConstants, [] { return Examples{R"({"CORERUNNING_ZOOM_MIN": 0.5, "x": [1, "a"]})"}; }},
      {"servers",
       [](const std::string& bytes) {
         // The same two ways as in readDeflated. The example is plain text from the start and
         // needs no inflating.
         kv_RemoteConfig::read(packed(bytes));
         kv_RemoteConfig::read(bytes);
       },
       [] {
         return Examples{"<config><patchinfo address='http://a/' key='1'/><use_netcafe>true</use_netcafe></config>"};
       }},
      {"packs", readDeflated<kv_PackList>,
       [] {
         return inflatedExample(kv_PackList{1, {{.szKey = "a.pack"}}, ""});
       }},
      {"files", readDeflated<kv_FileList>,
       [] {
         return inflatedExample(kv_FileList{1, {LISTED}, ""});
       }},
      {"history", readDeflated<kv_FileHistory>,
       [] {
         return inflatedExample(kv_FileHistory{{LISTED}, ""});
       }},
      {"pack", [](const std::string& bytes) { kv_PackFile::read(bytes); },
       [] { return Examples{kv_PackFile{.chunks = {{.m_Key = "a.xml", .content = "<a/>"}}}.write()}; }},
      {"deflated", [](const std::string& bytes) { platform::inflate(bytes, 1 << 20); },
       [] { return Examples{platform::deflate("a long text, a long text")}; }},
      {"screen", readScreen, screens},
      {"picture", readPicture,
       [] {
         return files({".png", ".jpg", ".mask"});
       }},
      {"sound", readSound, [] { return files({".mp3"}); }},
      {"movie", readMovie, [] { return files({".flv"}); }},
      {"frames", readFrames, frames},
      {"web socket", readWebSocket, webSocketFrames},
      {"web answer", readAnswer,
       [] { return Examples{R"({"code":"000","message":"","payload":{"list":[{"id":"1","n":2.5}],"id":true}})"}; }},
      {"rich text", readRichText, [] { return Examples{"<font color='#FF0000' size='12'>a<br/></font>&lt;<b>b</b>"}; }},
      {"page", readPage, [] { return files({".html"}); }},
  };
  return READERS;
}
