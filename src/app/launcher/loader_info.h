#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/connections/http.h"

enum class kv_EProgressLoader { IDLE, COMPLETE };

// One download of the launcher, held whole in memory. Resetting it or letting it go cancels it.
class kv_LoaderInfo final : public kv_IBase {
 public:
  using Complete = kv_Call<int, std::string>;  // a kv_EErrorCode and the bytes, which are the callee's to keep

  bool TryLoad(const std::string& path, Complete func_complete);  // false once it has been used, until Reset()
  void Reset();
  void dispose() override;

  std::int64_t bytesLoaded() const { return m_Ldr ? m_Ldr->bytesLoaded() : 0; }
  std::int64_t bytesTotal() const { return m_Ldr ? m_Ldr->bytesTotal() : 0; }  // 0 while it is not known

  kv_EProgressLoader m_eProgress = kv_EProgressLoader::IDLE;  // also while it runs
  int m_ErrorCode = 0;
  std::string m_ErrorMessage, m_path;

 private:
  void onAnswer(platform::HttpAnswer& answer);

  std::optional<platform::HttpDownload> m_Ldr;
  Complete m_FuncComplete;
};
