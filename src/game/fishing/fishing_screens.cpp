/*
 * Lists the two fishing pages with the document, layer and maker of each, and lends the table as a
 * span, valid throughout because the table is static.
 */
#include "game/fishing/fishing_screens.h"

#include "data/enums/screen_ids.h"
#include "game/fishing/fishing_book_screen.h"
#include "game/fishing/fishing_main_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::FishingMain, "media/UI/bin/fishing_main.ui.xml", UILayerGroup::NORMAL, makeScreen<FishingMain_UI>},
    {UIFileCID::FishBook, "media/UI/bin/fishing_fishbook.ui.xml", UILayerGroup::NORMAL, makeScreen<FishingBook_UI>},
};

std::span<const ScreenDef> fishingScreens() { return SCREENS; }
