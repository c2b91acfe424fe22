#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "files/csv.h"
#include "objects/ref.h"

namespace pugi {
class xml_document;
}

// The content of a file, in the form that its kind asks for. None when there was no such file or it was damaged.
// Copies share it, so nobody changes a document that he did not make.
struct kv_Content {
  std::shared_ptr<const pugi::xml_document> xml;
  kv_Ref<kv_CSV> csv;
  std::shared_ptr<const std::string> bytes;

  explicit operator bool() const { return xml || csv || bytes; }
};

// How a stored file becomes content.
struct kv_ContentKind {
  int compressType = 0;  // kv_ECompressType
  int fileType = 0;      // kv_EPatchFileType
};

// On any thread. A failure leaves its reason in the message; that a table or document has no bytes is none.
kv_Content kv_Decode(std::string bytes, kv_ContentKind kind, std::string& message);

std::shared_ptr<const pugi::xml_document> kv_ParseXml(std::string text, std::string& message);

// The text of a file in UTF-8: its bytes without the mark that some editors put first.
std::string_view kv_DecodeText(std::string_view bytes);
