#include "ui/core/ui_value.h"

bool kv_UIValue::flag() const {
  if (const auto* text = std::get_if<std::string>(&m_value)) return *text == "true";
  const double value = number();
  return value != 0 && !std::isnan(value);
}

double kv_UIValue::number() const {
  if (const auto* number = std::get_if<double>(&m_value)) return *number;
  if (const auto* text = std::get_if<std::string>(&m_value)) return kv_TextNumber(*text);
  if (const auto* flag = std::get_if<bool>(&m_value)) return *flag;
  return 0;
}

std::string kv_UIValue::text() const {
  if (const auto* text = std::get_if<std::string>(&m_value)) return *text;
  if (const auto* number = std::get_if<double>(&m_value)) return kv_NumberText(*number);
  if (const auto* flag = std::get_if<bool>(&m_value)) return *flag ? "true" : "false";
  return {};
}

kv_UIHandler kv_UIValue::handler() const {
  const auto* handler = std::get_if<kv_UIHandler>(&m_value);
  return handler ? *handler : kv_UIHandler();
}
