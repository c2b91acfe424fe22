#pragma once

class kv_IRenderer;
class kv_ItemIcon;

// Draws it under the current matrix and colour, and allocates nothing. A grade outside 0 to 10 draws nothing.
void paintItemIcon(kv_IRenderer& renderer, const kv_ItemIcon& icon);
