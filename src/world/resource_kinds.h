#pragma once

#include "resource/resource_factory.h"

// How each type of content is loaded. Types that are missing cannot be asked for yet.
kv_ResourceKinds resourceKinds();
