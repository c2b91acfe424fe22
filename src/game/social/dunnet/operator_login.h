#pragma once

#include "objects/call.h"

// The social service, for the players of the platform's operator (game/login/nuv_helper.h).
namespace NUVHelper {

// A code of unknown meaning is a failure.
void RequestNUVToDunnetLogin(kv_Call<> onSucess = nullptr, kv_Call<> onFail = nullptr,
                             kv_Call<> onMaintenance = nullptr);
// Unless the account is linked to the service already (`dunnetLogIn`), it joins afterwards.
void ReqeustPyxReauthChanneling(bool dunnetLogIn, kv_Call<> onSucess = nullptr, kv_Call<> onFailed = nullptr);

}  // namespace NUVHelper
