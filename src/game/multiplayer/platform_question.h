#pragma once

#include "ui/popups/dialog_closer.h"

// Asks whether to look for company on all platforms. Both answers do so: the back key gives none of them.
kv_DialogCloser kv_AskPlatforms(kv_Call<bool> chosen);
