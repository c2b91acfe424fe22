#pragma once

#include "objects/object.h"

// The mark of what a list holds for one row. A row class lets go of what it holds in dispose().
class kv_IListCollectionData : public kv_IBase {};
