/*
 * Asks a question with two answers and reports the first to chosen as true, the second as false.
 */
#include "game/multiplayer/platform_question.h"

#include "data/constants/const_tids.h"
#include "game/scenes/panel.h"

kv_DialogCloser kv_AskPlatforms(kv_Call<bool> chosen) {
  using qd_UIDataSettingHelper::localText;
  using TID = kv_ConstTIDs;
  const kv_DialogCloser question = kv_DialogCloser::ask(
      localText(TID::MULTI_PLATFORM_SELECT), localText(TID::MULTI_PLATFORM_SELECT_ALL), [chosen] { chosen(true); },
      localText(TID::MULTI_PLATFORM_SELECT_ONLY), [chosen] { chosen(false); });
  // Without this the back key would count as the second answer and report false.
  if (const auto window = question.dialog()) window->SetRefusal(nullptr);
  return question;
}
