#pragma once

#include "ui/core/list_collection_data.h"

// The item of a list whose rows need only an index or an id.
class db_Integer final : public kv_IListCollectionData {
 public:
  explicit db_Integer(int value = 0) : m_int1(value) {}
  int m_int1;
};
