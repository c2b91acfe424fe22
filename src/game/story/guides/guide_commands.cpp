#include "game/story/guides/guide_commands.h"

#include "game/story/guides/commands/arrow.h"
#include "game/story/guides/commands/layout.h"
#include "game/story/guides/commands/movie.h"
#include "game/story/guides/commands/screen_black.h"
#include "game/story/guides/commands/spotlight.h"
#include "game/story/guides/commands/switches.h"

kv_Ref<kv_InformationCmdBase> kv_MakeInformationCmd(int eType, kv_EventDispatcher& guideEvents) {
  using Type = kv_EInformationCmdType;
  switch (eType) {
    case Type::SPOTLIGHT_OBJECT:
      return kv_Make<kv_InformationCmd_SpotlightObject>(&guideEvents);
    case Type::INFO_LAYOUT:
      return kv_Make<kv_InformationCmd_InfoLayout>(&guideEvents);
    case Type::ARROW:
      return kv_Make<kv_InformationCmd_Arrow>(&guideEvents);
    case Type::PAUSE_SWITCH:
      return kv_Make<kv_InformationCmd_PauseSwitch>(&guideEvents);
    case Type::SCREEN_BLACK_SWITCH:
      return kv_Make<kv_InformationCmd_ScreenBlackSwitch>(&guideEvents);
    case Type::MOVIE:
      return kv_Make<kv_InformationCmd_Movie>(&guideEvents);
    case Type::SCROLL_MOVE:
      return kv_Make<kv_InformationCmd_ScrollMove>(&guideEvents);
    case Type::DISABLED_UI:
      return kv_Make<kv_InformationCmd_DisabledUI>(&guideEvents);
    default:
      return nullptr;
  }
}
