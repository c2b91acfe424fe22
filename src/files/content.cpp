#include "files/content.h"

#include <pugixml.hpp>

#include "files/patch_records.h"
#include "platform/deflate.h"

namespace {

// A few kilobytes inflate to hundreds of megabytes, and what is parsed then takes many times its size.
std::size_t mostInflated(int fileType) {
  const bool isParsed = fileType >= kv_EPatchFileType::XML && fileType <= kv_EPatchFileType::CSVBIN;
  return isParsed ? 16 << 20 : 96 << 20;  // the largest texture with all its levels has 86 MB
}

constexpr int MOST_CSV_LINES = 250'000;  // each becomes a row, however short it is

bool hasTooManyLines(std::string_view text) {
  int lines = 0;
  for (auto end = text.find('\n'); end != text.npos; end = text.find('\n', end + 1))
    if (++lines > MOST_CSV_LINES) return true;
  return false;
}

}  // namespace

kv_Content kv_Decode(std::string bytes, kv_ContentKind kind, std::string& message) {
  if (kind.compressType == kv_ECompressType::DEFLATED) {
    auto inflated = platform::inflate(bytes, mostInflated(kind.fileType));
    if (!inflated) return message = "the deflated data is damaged or too large", kv_Content();
    bytes = std::move(*inflated);
  }
  const bool isXml = kind.fileType == kv_EPatchFileType::XML, isCsv = kind.fileType == kv_EPatchFileType::CSV;
  if (!isXml && !isCsv) return {.bytes = std::make_shared<const std::string>(std::move(bytes))};
  if (bytes.empty()) return {};
  if (isXml) return {.xml = kv_ParseXml(std::move(bytes), message)};
  if (hasTooManyLines(bytes)) return message = "the table has too many lines", kv_Content();
  bytes.erase(0, bytes.size() - kv_DecodeText(bytes).size());
  return {.csv = kv_Make<kv_CSV>(std::move(bytes))};
}

std::shared_ptr<const pugi::xml_document> kv_ParseXml(std::string text, std::string& message) {
  // The document points into its text, so both live together.
  struct Document {
    std::string text;
    pugi::xml_document xml;
  };
  const auto document = std::make_shared<Document>();
  document->text = std::move(text);
  const auto result = document->xml.load_buffer_inplace(document->text.data(), document->text.size(),
                                                        pugi::parse_default, pugi::encoding_utf8);
  if (!result) return message = result.description(), nullptr;
  return {document, &document->xml};
}

std::string_view kv_DecodeText(std::string_view bytes) {
  return bytes.substr(bytes.starts_with("\xEF\xBB\xBF") ? 3 : 0);
}
