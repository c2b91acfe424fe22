#pragma once

#include "objects/ref.h"

class kv_EventDispatcher;
class kv_InformationCmdBase;

// The game's command of that type (a kv_EInformationCmdType). A new one is a line in the source file.
kv_Ref<kv_InformationCmdBase> kv_MakeInformationCmd(int eType, kv_EventDispatcher& guideEvents);
