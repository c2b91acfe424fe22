/*
 * Ties each mail screen's id to its layout, layer and factory in one table, which mailScreens
 * hands out.
 */
#include "game/mail/mail_screens.h"

#include "data/enums/screen_ids.h"
#include "game/mail/letter_screen.h"
#include "game/mail/login_bonus_screen.h"
#include "game/mail/mailbox_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::LoginBonus, "media/ui/bin/popup/login_bonus.ui.xml", UILayerGroup::TOP, makeScreen<LoginBonus>},
    {UIFileCID::Postbox, "media/UI/bin/vuv_postbox.ui.xml", UILayerGroup::TOP, makeScreen<Postbox_UI>},
    {UIFileCID::Postbox_Write, "media/UI/bin/vuv_postbox_write.ui.xml", UILayerGroup::TOP,
     makeScreen<Postbox_Write_UI>},
};

// The span owns nothing; it stays valid because the table has static storage.
std::span<const ScreenDef> mailScreens() { return SCREENS; }
