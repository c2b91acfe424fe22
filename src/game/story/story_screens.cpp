/*
 * Lists the story's one screen with its id, layout document, layer group and maker, as a span.
 */
#include "game/story/story_screens.h"

#include "data/enums/screen_ids.h"
#include "game/story/information_layout_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::InformationLayout, "media/UI/bin/informationlayout.ui.xml", UILayerGroup::TOP,
     makeScreen<InformationLayout_UI>},
};

std::span<const ScreenDef> storyScreens() { return SCREENS; }
