#pragma once

#include <string>
#include <string_view>

#include "objects/ref.h"

class kv_EventSchedule;
class kv_IEntity;
struct kv_InformationCloseSituationType;
struct kv_InformationOpenSituationType;

// What the rows of a guide's steps mean: when a step opens and closes, and which commands it has.
namespace qd_InformationHelper {

// Something of that type (an InformationOpenSituationType) has happened to what the tables call `name`. A step that
// names nothing opens whatever it was. `sector`: where a teleport has led.
bool CheckInformationOpen(const kv_InformationOpenSituationType& step, int eType, std::string_view name = {},
                          int sector = 0);
// The guide begins, and it is so already. Whatever began the guide is no event for its steps.
bool CheckInformationOpen_ByDetecting(const kv_InformationOpenSituationType& step);
bool CheckInformationClose(const kv_InformationCloseSituationType& step, int eType);

// How the tables call a monster or an NPC; empty for everybody else.
std::string_view nameOf(const kv_IEntity& entity);

// The values that the command needs are there. The type is a kv_EInformationCmdType.
bool IsValidCmd(const kv_InformationOpenSituationType& step, int eCmdType);
struct CmdOrder {
  int eActivate = 0, nPriority = 0;
};
CmdOrder GetCmdOrder(const kv_InformationOpenSituationType& step, int eCmdType);

int ConvInformationHAlign(int alignment);  // to a kv_EAlignType
int ConvInformationVAlign(int alignment);

// Look five times a second, and raise ENTITY_ENTER and COMBO_COUNT while it is so. Null when there is nothing to look
// for.
kv_Ref<kv_EventSchedule> IntervalCheck_EnterTarget(const std::string& target, const std::string& distance);
kv_Ref<kv_EventSchedule> IntervalCheck_ComboCount(const std::string& count);

}  // namespace qd_InformationHelper
