#pragma once

// The words that open a mission, for a moment. They take no input.
void kv_ShowMissionStart();
