#pragma once

struct CFellowData;
struct kv_ClassInfoType;
struct kv_FellowNPCInfoType;

// What the tables say of a fellow, and of the class that it has now. Null for none, and without such a row.
const kv_FellowNPCInfoType* fellowRow(const CFellowData* fellow);
const kv_ClassInfoType* fellowClass(const CFellowData* fellow);
