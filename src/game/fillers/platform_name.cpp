/*
 * Maps a platform to the localized name that the billing history uses for it, and gives an empty
 * text for a platform that is not listed, so callers can test for that instead of an error.
 */
#include "game/fillers/platform_name.h"

#include "data/constants/const_tids.h"
#include "data/text_l10n.h"

std::string platformName(int platform) {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  switch (platform) {
    case kv_PlatformType::iOS:
      return texts.Get(kv_ConstTIDs::BILLINGHISTORY_PLATFORM_IOS);
    case kv_PlatformType::Android:
      return texts.Get(kv_ConstTIDs::BILLINGHISTORY_PLATFORM_ANDROID);
    case kv_PlatformType::PC:
      return texts.Get(kv_ConstTIDs::BILLINGHISTORY_PLATFORM_PC);
    default:
      return "";
  }
}
