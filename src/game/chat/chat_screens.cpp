/*
 * Lists the chat's screens in one table that ties a screen's id to its document, its layer and the
 * function that makes it.
 */
#include "game/chat/chat_screens.h"

#include "data/enums/screen_ids.h"
#include "game/chat/channel_screen.h"
#include "game/chat/chat_box.h"
#include "game/chat/chat_input.h"
#include "game/chat/chat_window.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::ChannelUI, "media/UI/bin/select_channel.ui.xml", UILayerGroup::TOP, makeScreen<Channel_UI>},
    {UIFileCID::ChattingDefault, "media/UI/bin/chat_Default.ui.xml", UILayerGroup::TOP, makeScreen<ChattingDefault_UI>},
    {UIFileCID::ChattingMain, "media/UI/bin/chat_show_msg.ui.xml", UILayerGroup::TOP, makeScreen<ChattingMain_UI>},
    {UIFileCID::ChattingInput, "media/UI/bin/chat_input.ui.xml", UILayerGroup::TOP, makeScreen<ChattingInput_UI>},
};

// The span points into a constant table of static storage, so it stays valid for the whole run.
std::span<const ScreenDef> chatScreens() { return SCREENS; }
