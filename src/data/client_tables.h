#pragma once

// What the client knows beside the data tables, and what is made of them. The data factory calls it once its tables are
// there. A table whose file is missing keeps the values that stand in the code, and the log says so.
void kv_LoadClientTables();
