#pragma once

class kv_ICoreActor;
class kv_Parameter;
struct CActorBasicData;
struct CFellowData;
struct CLoginUserData;
struct CUserData;
struct CUserStatusData;
struct kv_ClassInfoType;
struct kv_DragonFormInfoType;
struct kv_FellowNPCInfoType;
struct kv_MonsterExInfoType;
struct kv_NPCInfoType;
struct kv_PCInfoType;

// Writes an actor's stats from the tables and from the server's records. Those that take rows answer false, and write
// nothing, when one is missing.
namespace qd_StatusHelper {

// --- From the tables, as an actor is made. Its hit points come later, with the server's record. ---

bool InitialUpdateUserInfo(const kv_PCInfoType* pc, int level, const kv_ClassInfoType* classInfo, int classLevel,
                           kv_Parameter& stats);
bool InitialUpdateFellowInfo(const kv_FellowNPCInfoType* fellow, int classCid, int level, int classLevel,
                             double classExp, kv_Parameter& stats);
bool InitialUpdateNpcInfo(const kv_NPCInfoType* npc, int level, kv_Parameter& stats);
// The actor tells how long its attacks take. A monster does without a class row.
bool InitialUpdateMonsterInfo(const kv_ICoreActor& actor, const kv_MonsterExInfoType* monster, int level,
                              kv_Parameter& stats);

bool UpdateClassInfo(const kv_ClassInfoType* classInfo, int classLevel, double classExp, kv_Parameter& stats);
// The minimum stays 64 below the maximum, but not below 0.
void InitialUpdate_AttackRangeMinMax(int minRange, int maxRange, kv_Parameter& stats);
int _GetClassStatusValue(const kv_ClassInfoType& classInfo, int statusType);  // 0 when it has none

// --- The dragon form and back: range, element, attack type and defence type ---

bool ChangeToDragonStats(const kv_DragonFormInfoType* form, kv_Parameter& stats);
bool ChangeToOrginStats(const kv_ClassInfoType* classInfo, kv_Parameter& stats);

// --- From the server's records ---

void CopyStatsFrom_LoginUserData(const CLoginUserData& record, kv_Parameter& stats);
void CopyStatsFrom_UserData(const CUserData& record, kv_Parameter& stats);
void CopyStatsFrom_UserStatusData(const CUserStatusData& record, kv_Parameter& stats);
void CopyStatsFrom_ActorBasicData(const CActorBasicData& record, kv_Parameter& stats);
void CopyStatsFrom_FellowData(const CFellowData& record, kv_Parameter& stats);

// From record to record. The target keeps its guild's name, and its level and its dragon's are at least 1.
void CopyLoiginUserData(const CLoginUserData& source, CLoginUserData& target);
void CopyUserData(const CUserData& source, CUserData& target);
void CopyActorBasicData(const CActorBasicData& source, CActorBasicData& target);
void CopyUserStatusData(const CUserStatusData& source, CUserStatusData& target);

// The slot that an ItemEquipFunctionType raises, or kv_EStatsBasic::NIL.
int FromItemEquipFunction(int functionType);

}  // namespace qd_StatusHelper
