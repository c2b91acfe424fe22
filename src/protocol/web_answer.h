#pragma once

#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <vector>

// A value in the JSON of a web service, which sends the same member as a number, as a text or not at all. Every
// question has an answer, and none throws. It keeps its document alive.
class kv_WebValue {
 public:
  kv_WebValue() = default;                      // a missing one
  explicit kv_WebValue(std::string_view json);  // missing when the text is no JSON

  kv_WebValue operator[](std::string_view member) const;
  // Of a list, which no service makes longer than this; none of anything else.
  static constexpr std::size_t MOST_ITEMS = 5000;
  std::vector<kv_WebValue> items() const;

  bool isObject() const;
  bool isPresent() const;       // not when missing, null, false, 0 or an empty text
  std::string text() const;     // of a text, a number or a flag; else empty
  std::string decoded() const;  // and its percent escapes undone
  int integer() const;          // cut toward zero; 0 for what is no number

 private:
  explicit kv_WebValue(std::shared_ptr<const nlohmann::json> value) : m_value(std::move(value)) {}

  std::shared_ptr<const nlohmann::json> m_value;
};

// {"code": "000", "message": …, "payload": {…}}
//   const kv_WebAnswer answer(text);
//   if (answer.succeeded()) port = answer.payload()["SERVER_PORT"].integer();
class kv_WebAnswer {
 public:
  explicit kv_WebAnswer(std::string_view text) : m_root(text) {}

  bool isReadable() const { return m_root.isObject(); }
  bool succeeded() const { return code() == "000"; }
  std::string code() const { return m_root["code"].text(); }
  std::string message() const { return m_root["message"].text(); }
  kv_WebValue payload() const { return m_root["payload"]; }

 private:
  kv_WebValue m_root;
};
