#pragma once

class kv_CoreLayerUI;

// The tabs of the options that are lists of buttons.
void fillPolicyPages(kv_CoreLayerUI& options);    // the legal pages
void fillCustomerPages(kv_CoreLayerUI& options);  // web pages, and what was paid
void fillAccountRows(kv_CoreLayerUI& options);    // by the way in which the player has signed in: at each opening
