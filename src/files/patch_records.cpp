/*
 * Turns the bytes of the pack list, the file list, the installed history and the packs into
 * records and back. The three lists are inflated first, by readInflated, while a pack is read as
 * it stands; both ways end in readRecords, which takes a count and calls one reader per entry.
 * Each record reader has a writer that puts out the same fields in the same order, so the two must
 * be changed together. Failures travel as texts, where an empty one means success.
 */
#include "files/patch_records.h"

#include <fmt/format.h>

#include <algorithm>
#include <iterator>

#include "files/path_helper.h"
#include "platform/deflate.h"

namespace {

// A name's place in these tables is the value of its enum constant, so both must keep the same
// order.
constexpr std::string_view PATCH_MODES[] = {"", "Add", "Edit", "Delete"};
constexpr std::string_view FILE_TYPES[] = {
    "NONE", "MEDIA", "IMAGE", "ATF", "XML", "XMLBIN", "CSV", "CSVBIN", "PNG2UnCompressedATF"};
constexpr std::string_view CATEGORIES[] = {"COMMON", "PC", "AND", "IOS"};

// The sign is checked before the cast, since -1 would become a huge index. PATCH_MODES has four
// names, so 3 gives "Delete" and 4 an empty view, the same as None.
template <std::size_t N>
std::string_view nameOf(const std::string_view (&names)[N], int value) {
  return value >= 0 && std::size_t(value) < N ? names[value] : std::string_view();
}

// A record of the smallest size is one with empty texts: a count that needs more bytes than there are is refused.
constexpr std::size_t SMALLEST_FILE = 34, SMALLEST_PACK = 22, SMALLEST_CHUNK = 22;
// Bounds the inflated bytes, not the downloaded ones, since a small deflated text can swell to
// many times its size.
constexpr std::size_t LARGEST_LIST = 32 << 20;  // bytes: some 300,000 files

// Seven numbers of four bytes and three empty texts of two bytes each make the 34 of
// SMALLEST_FILE. A field added here changes that number too.
kv_FileHistoryInfo readFile(kv_ByteReader& in) {
  kv_FileHistoryInfo file;
  file.key = in.text();
  file.version = in.u32();
  file.patchMode = in.i32();
  file.category = in.i32();
  // Only the low 16 bits are kept: a stored 65537 becomes 1.
  file.compressType = std::uint16_t(in.u32());
  file.fileType = std::uint16_t(in.u32());
  in.skip(4);
  file.compressedSize = in.u32();
  // These two texts are read only to reach the next record. writeFile puts empty ones in their
  // place, so they do not survive reading and writing again.
  in.text();
  in.text();
  return file;
}

void writeFile(kv_ByteWriter& out, const kv_FileHistoryInfo& file) {
  out.text(file.key);
  out.u32(file.version);
  out.i32(file.patchMode);
  out.i32(file.category);
  out.u32(file.compressType);
  out.u32(file.fileType);
  out.u32(0);
  out.u32(file.compressedSize);
  out.text("");
  out.text("");
}

kv_PackHistoryInfo readPack(kv_ByteReader& in) {
  kv_PackHistoryInfo pack;
  pack.szKey = in.text();
  pack.szCheckSumPack = in.text();
  // The category stands as a name here, not as a number as in readFile. An unknown name becomes PC
  // and is written back as "PC".
  pack.ePatchCategory = kv_EPatchCategory::fromString(in.text());
  pack.dwBeginVersion = in.i32();
  pack.dwEndVersion = in.i32();
  pack.dwTotalCount = in.i32();
  pack.dwPackSize = in.i32();
  return pack;
}

void writePack(kv_ByteWriter& out, const kv_PackHistoryInfo& pack) {
  out.text(pack.szKey);
  out.text(pack.szCheckSumPack);
  out.text(kv_EPatchCategory::toString(pack.ePatchCategory));
  out.i32(pack.dwBeginVersion);
  out.i32(pack.dwEndVersion);
  out.i32(pack.dwTotalCount);
  out.i32(pack.dwPackSize);
}

kv_PackFileChunk readChunk(kv_ByteReader& in) {
  kv_PackFileChunk chunk;
  chunk.m_Key = in.text();
  chunk.m_ePatchMode = in.i32();
  chunk.m_ePatchCategory = in.i32();
  chunk.m_eCompressType = in.i32();
  chunk.m_eFileType = in.i32();
  const std::uint32_t size = in.u32();
  // The size of a Delete entry is read but not followed: the next entry begins right after it,
  // whatever the number says.
  if (chunk.m_ePatchMode != kv_EPatchMode::Delete) chunk.content = in.bytes(size);
  return chunk;
}

void writeChunk(kv_ByteWriter& out, const kv_PackFileChunk& chunk) {
  out.text(chunk.m_Key);
  out.i32(chunk.m_ePatchMode);
  out.i32(chunk.m_ePatchCategory);
  out.i32(chunk.m_eCompressType);
  out.i32(chunk.m_eFileType);
  // A Delete entry must come with empty content, since readChunk takes no bytes after its size.
  out.u32(std::uint32_t(chunk.content.size()));
  out.bytes += chunk.content;
}

std::string_view keyOf(const kv_FileHistoryInfo& file) { return file.key; }
std::string_view keyOf(const kv_PackHistoryInfo& pack) { return pack.szKey; }
std::string_view keyOf(const kv_PackFileChunk& chunk) { return chunk.m_Key; }

// That many records, or none and the reason.
template <class Record>
std::string readRecords(kv_ByteReader& in, std::vector<Record>& records, std::int64_t count, std::size_t smallest,
                        Record (*read)(kv_ByteReader&)) {
  // The count is 64 bits wide so that the signed counts of the server and the unsigned one of the
  // history both fit: -1 stays negative and is refused, 3,000,000,000 stays positive.
  if (count < 0) return fmt::format("a count of {} entries", count);
  std::vector<Record> found;
  found.reserve(in.count(std::uint64_t(count), smallest));
  if (!in.ok()) return fmt::format("it is too short for {} entries", count);
  for (std::int64_t i = 1; i <= count; ++i) {
    found.push_back(read(in));
    if (!in.ok()) return fmt::format("it ends within entry {} of {}", i, count);
    if (!qd_PathHelper::IsSafeKey(keyOf(found.back())))
      return fmt::format("entry {} has the forbidden key \"{}\"", i, keyOf(found.back()));
  }
  // Reached only when all entries have passed; after an earlier return the caller's vector is as
  // it was.
  records = std::move(found);
  return {};
}

template <class Read>
std::string readInflated(std::string_view deflated, std::endian order, Read read) {
  // The inflated bytes live only until the function returns. The records of the lists keep their
  // texts as strings of their own; the chunks of a pack are views and could not be read this way.
  const auto bytes = platform::inflate(deflated, LARGEST_LIST);
  if (!bytes) return "it cannot be inflated";
  kv_ByteReader in(*bytes, order);
  return read(in);
}

template <class Record>
void writeRecords(kv_ByteWriter& out, const std::vector<Record>& records,
                  void (*write)(kv_ByteWriter&, const Record&)) {
  out.u32(std::uint32_t(records.size()));
  for (const Record& record : records) write(out, record);
}

}  // namespace

std::string_view kv_EPatchMode::toString(int value) { return nameOf(PATCH_MODES, value); }
std::string_view kv_EPatchFileType::toString(int value) { return nameOf(FILE_TYPES, value); }
std::string_view kv_EPatchCategory::toString(int value) { return nameOf(CATEGORIES, value); }

// "IOS" stands at place 3 and gives 3. Case counts, so "ios" gives PC.
int kv_EPatchCategory::fromString(std::string_view name) {
  const auto found = std::find(std::begin(CATEGORIES), std::end(CATEGORIES), name);
  return found == std::end(CATEGORIES) ? int(PC) : int(found - std::begin(CATEGORIES));
}

kv_PackList kv_PackList::read(std::string_view deflated) {
  kv_PackList list;
  list.error = readInflated(deflated, std::endian::little, [&](kv_ByteReader& in) {
    list.version = in.i32();
    // The count is read as an argument, so it is taken from the stream before readRecords reads
    // the first entry.
    return readRecords(in, list.packs, in.i32(), SMALLEST_PACK, readPack);
  });
  return list;
}

std::string kv_PackList::write() const {
  kv_ByteWriter out;
  out.i32(version);
  writeRecords(out, packs, writePack);
  return platform::deflate(out.bytes);
}

kv_FileList kv_FileList::read(std::string_view deflated) {
  kv_FileList list;
  list.error = readInflated(deflated, std::endian::little, [&](kv_ByteReader& in) {
    list.version = in.u32();
    return readRecords(in, list.files, in.i32(), SMALLEST_FILE, readFile);
  });
  return list;
}

std::string kv_FileList::write() const {
  kv_ByteWriter out;
  out.u32(version);
  writeRecords(out, files, writeFile);
  return platform::deflate(out.bytes);
}

kv_FileHistory kv_FileHistory::read(std::string_view deflated) {
  kv_FileHistory history;
  history.error = readInflated(deflated, std::endian::big, [&](kv_ByteReader& in) {
    // The history has no version in front: its first four bytes are already the count.
    return readRecords(in, history.files, in.u32(), SMALLEST_FILE, readFile);
  });
  return history;
}

std::string kv_FileHistory::write() const {
  kv_ByteWriter out(std::endian::big);
  writeRecords(out, files, writeFile);
  return platform::deflate(out.bytes);
}

kv_PackFile kv_PackFile::read(std::string_view bytes) {
  kv_PackFile pack;
  kv_ByteReader in(bytes);
  in.skip(20);
  // Braces evaluate their parts from left to right, so the three reads follow the order of the
  // bytes: 20, 24 and 28, with the first entry at 32.
  pack.header = {.dwBeginVersion = in.i32(), .dwEndVersion = in.i32(), .dwTotalCount = in.i32()};
  pack.error = readRecords(in, pack.chunks, pack.header.dwTotalCount, SMALLEST_CHUNK, readChunk);
  // A count that is too small would otherwise go unnoticed, and the entries behind it would be
  // lost.
  if (pack.error.empty() && in.left() > 0)
    pack.error = fmt::format("{} bytes follow the last of its {} entries", in.left(), pack.chunks.size());
  return pack;
}

std::string kv_PackFile::write() const {
  kv_ByteWriter out;
  out.bytes.append(20, '\0');
  out.i32(header.dwBeginVersion);
  out.i32(header.dwEndVersion);
  // The count written is that of the chunks; header.dwTotalCount is not consulted.
  writeRecords(out, chunks, writeChunk);
  // A member of a local object is not moved by itself on return, so without std::move the whole
  // pack would be copied.
  return std::move(out.bytes);
}

static std::string wrongSize(std::size_t size, std::uint32_t listed) {
  return fmt::format("it has {} bytes where the list says {}", size, listed);
}

std::string kv_FileHistoryInfo::mismatch(std::size_t size) const {
  return size == compressedSize ? "" : wrongSize(size, compressedSize);
}

// The first difference found is the one reported. Damage comes before all else, as the header and
// chunks of a damaged pack tell nothing reliable.
std::string kv_PackFile::mismatch(const kv_PackHistoryInfo& listed, std::size_t size) const {
  if (!error.empty()) return error;
  if (size != std::uint32_t(listed.dwPackSize)) return wrongSize(size, std::uint32_t(listed.dwPackSize));
  if (header.dwBeginVersion != listed.dwBeginVersion || header.dwEndVersion != listed.dwEndVersion)
    return fmt::format("it leads from version {} to {}, not from {} to {}", header.dwBeginVersion, header.dwEndVersion,
                       listed.dwBeginVersion, listed.dwEndVersion);
  if (header.dwTotalCount != listed.dwTotalCount)
    return fmt::format("it has {} entries where the list says {}", header.dwTotalCount, listed.dwTotalCount);
  return {};
}
