#pragma once

// Called by the data factory once its tables are there.

// What the client knows beside the data tables. A table whose file is missing or damaged keeps the values that stand in
// the code, and the log says so.
void kv_LoadClientTables();

// The look-ups that point into the rows of the data tables: made anew whenever those change.
void kv_MakeDerivedTables();
