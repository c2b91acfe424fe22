#pragma once

#include "objects/ref.h"

class kv_EventDispatcher;
class kv_InformationCmdBase;

// The game's command of that type (a kv_EInformationCmdType). A new one is a line in the source file, and
// qd_InformationHelper::IsValidCmd knows which values it needs. What cannot be shown answers false to Begin(): a
// command that never comes to SHOWN would hold its step, and the player with it.
kv_Ref<kv_InformationCmdBase> kv_MakeInformationCmd(int eType, kv_EventDispatcher& guideEvents);
