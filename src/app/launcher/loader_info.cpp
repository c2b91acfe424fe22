/*
 * Fetches one address over HTTP and hands an error code and the whole body to a callback.
 * TryLoad() starts the download, onAnswer() records the outcome, and Reset() clears both for
 * another use.
 */
#include "app/launcher/loader_info.h"

#include "app/launcher/launcher_types.h"
#include "base/text/string_helper.h"

bool kv_LoaderInfo::TryLoad(const std::string& path, Complete func_complete) {
  if (m_Ldr) return false;
  m_path = path;
  m_FuncComplete = std::move(func_complete);
  m_Ldr.emplace(qd_StringHelper::ReplaceAll(path, " ", "%20"),  // keys are names of files
                platform::HttpCall{this, [this](platform::HttpAnswer& answer) { onAnswer(answer); }});
  return true;
}

// The callback comes last: it may reset the loader.
void kv_LoaderInfo::onAnswer(platform::HttpAnswer& answer) {
  m_eProgress = kv_EProgressLoader::COMPLETE;
  m_ErrorCode = answer.ok() ? kv_EErrorCode::NO_ERROR : kv_EErrorCode::IO_ERROR;
  m_ErrorMessage = answer.error.text;
  // Taking the callback out of the member first lets it call Reset() without destroying the
  // function that is running.
  std::exchange(m_FuncComplete, nullptr)(m_ErrorCode, std::move(answer.body));
}

void kv_LoaderInfo::Reset() {
  m_Ldr.reset();
  m_FuncComplete = nullptr;
  m_eProgress = kv_EProgressLoader::IDLE;
  m_ErrorCode = kv_EErrorCode::NO_ERROR;
  m_ErrorMessage.clear();
  m_path.clear();
}

void kv_LoaderInfo::dispose() {
  Reset();
  kv_IBase::dispose();
}
