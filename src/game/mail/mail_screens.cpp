#include "game/mail/mail_screens.h"

#include "game/mail/login_bonus_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::LoginBonus, "media/ui/bin/popup/login_bonus.ui.xml", UILayerGroup::TOP, makeScreen<LoginBonus>},
};

std::span<const ScreenDef> mailScreens() { return SCREENS; }
