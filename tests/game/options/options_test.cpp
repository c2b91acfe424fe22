/*
 * Plays the settings screen through a robot and checks that choices take hold at once, survive a
 * restart and reach the server in one report after the screen has closed. The fixture opens the
 * screen and writes outgoing sound reports into a string, while the volume is read from the sound
 * manager and from local storage, so the three can be compared. The campaign tests go through web
 * pages to the mailbox, and the last one checks the building of those pages on plain strings.
 */
#include <fmt/format.h>

#include <thread>

#include "data/enums/screen_ids.h"
#include "engine/game_option.h"
#include "files/local_storage.h"
#include "game/menu/navi_handler.h"
#include "game/options/campagin_code_helper.h"
#include "game/options/campaign_pages.h"
#include "game/options/options_screen.h"
#include "game/scenes/web/web_view_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/system_messages.h"
#include "sound/sound_manager.h"
#include "support/journeys/town_robot.h"
#include "ui/ui_mgr.h"

namespace {

using Id = UIFileCID;
using Slot = kv_StorageType;

struct Options : testing::Test {
  Options() {
    robot.open(Id::OptionSetting);
    // Writes a report down as "slot on|off volume, " for its entries and closes it with "sent".
    // Two reports in place of one would thus show as two "sent", and a report without entries as a
    // bare one.
    kv_DefClientPacket::INST().onSend<CPacket_SOUND_OPTION_CHANGE_REQ>(
        [this](CPacket_SOUND_OPTION_CHANGE_REQ& request) {
          for (const CSoundOptionData& each : request.m_SoundOptionListVec)
            reported += fmt::format("{} {} {}, ", each.m_sSoundType, each.m_bIsON ? "on" : "off", each.m_sVolumeSize);
          reported += "sent";
          return true;
        });
  }
  void show(const char* tab) { robot.tap(Id::OptionSetting, tab), robot.wait(300), robot.picture(tab); }
  // Turns a volume from 0 to 1 into a point at half the height of the music slider's track: 0.3 on
  // a track that begins at 100 and is 200 wide gives 160. The track is measured at the call, so
  // the sound tab has to be open.
  kv_Point onTrack(double volume) {
    const kv_Rectangle track = robot.box({Id::OptionSetting, "panel_bgm_bg"});
    return {track.x + track.width * volume, track.y + track.height / 2};
  }
  // Gives -1 when nothing is stored, which keeps that apart from the 0 of a muted sound.
  static double stored(int slot) { return kv_LocalStorage::INST().GetNumber(std::uint32_t(slot)).value_or(-1); }
  static int heard() { return int(std::lround(kv_SoundManager::INST->GetCategoryVolume(kv_SoundManager::BGM) * 100)); }

  TownRobot robot;
  std::string reported;
};

TEST_F(Options, EachTabShowsAndWhatIsChosenHoldsAtOnce) {
  robot.picture("terms");
  show("btn_render");
  robot.tap(Id::OptionSetting, "ID_render_user50");
  robot.tap(Id::OptionSetting, "ID_quality_low");
  robot.wait(100);
  robot.picture("chosen");
  // Checked while the screen is still open, so nothing may wait for its closing.
  EXPECT_EQ(GameOption::LimitRenderingUser(), 50);
  EXPECT_EQ(GameOption::RenderingQuality(), GameOption::RENDERING_QUALITY_LOW);
  for (const char* const tab : {"btn_sound", "btn_notice", "btn_inputcode"}) show(tab);
  robot.tap("Leave the game");
  robot.tap("Cancel");
  robot.wait(500);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::OptionSetting); });
}

TEST_F(Options, TheHistoryOfPaymentsClosesWithThem) {
  robot.tap(Id::OptionSetting, "btn_notice");
  robot.tap("What I have paid");
  robot.until([&] { return robot.isOpen(Id::BillingHistory); });
  robot.tap("OK");  // this account has never paid
  robot.until([&] { return !robot.sees("OK"); });
  // Going to the root has to close the history as well as the settings beneath it.
  NaviHandler::INSTANCE().OnUI_Root();
  robot.until([&] { return !robot.isOpen(Id::OptionSetting) && !robot.isOpen(Id::BillingHistory); });
}

TEST_F(Options, ASliderGoesToThePointerAndTheServerHearsOfTheLastVolume) {
  show("btn_sound");
  robot.tapAt(onTrack(0.5));
  robot.wait(200);
  EXPECT_NEAR(heard(), 50, 1);
  robot.dragAt(onTrack(0.5), onTrack(0));
  robot.wait(200);
  EXPECT_EQ(heard(), 0);
  robot.dragAt(onTrack(0), onTrack(0.3));
  robot.tap(Id::OptionSetting, "btn_se_off");
  robot.wait(500);
  robot.picture("quiet");
  // Neither the drags nor the muting may report anything while the screen is open.
  EXPECT_EQ(reported, "");
  robot.back();
  robot.wait(1500);
  // One report holds the last volume, not those on the way. A pointer stands on whole pixels, so
  // 0.3 may come out as 29 or 30. The muted effects are told as off with their volume of 100,
  // while 0 is what is stored for them.
  EXPECT_TRUE(reported == "1 on 29, 2 off 100, sent" || reported == "1 on 30, 2 off 100, sent") << reported;
  EXPECT_NEAR(stored(Slot::E_STORAGE_TYPE_SOUND_BGM), 0.3, 0.02);
  EXPECT_EQ(stored(Slot::E_STORAGE_TYPE_SOUND_SE), 0);
}

TEST_F(Options, VolumeAndQualitySurviveARestart) {
  show("btn_sound");
  robot.tapAt(onTrack(0.5));
  robot.tap(Id::OptionSetting, "btn_render");
  robot.tap(Id::OptionSetting, "ID_quality_low");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::OptionSetting); });
  robot.end();
  // Forgets the options held in memory, so the quality checked below can only come from what was
  // saved.
  GameOption::reset();
  robot.signIn();
  EXPECT_NEAR(heard(), 50, 1);
  EXPECT_EQ(GameOption::RenderingQuality(), GameOption::RENDERING_QUALITY_LOW);
}

TEST_F(Options, ASliderIsLetGoOfWhenTheyCloseUnderTheFinger) {
  show("btn_sound");
  const int before = heard();
  // The finger is still down when the screen closes. If the slider kept hold of it, the move to
  // 0.4 after reopening would be heard as 40.
  robot.pressAt(onTrack(1));
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::OptionSetting); });
  robot.release();
  robot.open(Id::OptionSetting);
  robot.moveTo(onTrack(0.4), 100);
  robot.wait(200);
  EXPECT_EQ(heard(), before);
}

TEST_F(Options, AMutedSliderIsHeardAgainWhereItStands) {
  show("btn_sound");
  robot.tapAt(onTrack(0.6));
  robot.wait(200);
  const int before = heard();
  robot.tap(Id::OptionSetting, "btn_bgm_off");
  robot.wait(100);
  EXPECT_EQ(heard(), 0);
  robot.tap(Id::OptionSetting, "btn_bgm_off");
  robot.wait(100);
  EXPECT_EQ(heard(), before);
  robot.tap(Id::OptionSetting, "btn_bgm_off");
  // Touching the track while muted ends the muting and takes the new place, not the old volume.
  robot.tapAt(onTrack(0.1));
  robot.wait(200);
  EXPECT_NEAR(heard(), 10, 1);
}

TEST_F(Options, AMutedSliderIsHeardAgainOnAnotherDay) {
  const auto press = [&](const char* button) { robot.tap(Id::OptionSetting, button), robot.wait(100); };
  show("btn_sound");
  robot.tapAt(onTrack(0.6));
  robot.wait(200);
  const int before = heard();
  press("btn_bgm_off");
  // The muting must outlast the session, and so must the volume to return to. That needs a place
  // of its own, since the music itself comes back at 0.
  robot.end();
  robot.open(Id::OptionSetting);
  show("btn_sound");
  EXPECT_EQ(heard(), 0);
  press("btn_bgm_off");
  EXPECT_EQ(heard(), before);
}

TEST_F(Options, TheServerHearsOfAChangeJustBeforeTheyClose) {
  show("btn_sound");
  // The first pass turns the effects off and the second on again. In the second the screen is
  // reopened before the report is due, which must neither hold it back nor double it. Only the
  // sound that was changed is listed.
  for (const bool reopens : {false, true}) {
    robot.open(Id::OptionSetting);
    robot.tap(Id::OptionSetting, "btn_se_off");
    robot.back();
    robot.until([&] { return !robot.isOpen(Id::OptionSetting); });
    if (reopens) robot.open(Id::OptionSetting);
    robot.wait(1500);
    // Empties the string while reading it, so the next pass starts from nothing.
    EXPECT_EQ(std::exchange(reported, ""), reopens ? "2 on 100, sent" : "2 off 100, sent");
  }
}

TEST_F(Options, ARightCodeGivesItsPresentAndAWrongOneCanBeMended) {
  // Points on the web pages, which are tapped by position because the robot's lookup by name is
  // used for the game's own controls.
  constexpr kv_Point FIRST_CAMPAIGN{200, 180}, FIELD{180, 163}, SEND{60, 210};
  const auto awaitPage = [&](const char* name) {
    robot.until([] { return WebViewHelper::IsOpenWebView(); });
    robot.wait(500);
    robot.picture(name);
  };
  // Starts and ends on the form, so after a wrong code the next one can be handed in without
  // choosing the campaign again.
  const auto handIn = [&](const std::string& code, const std::string& answer) {
    awaitPage("form");
    robot.tapAt(FIELD);
    robot.type(code);
    robot.tapAt(SEND);
    robot.until([&] { return robot.sees(answer); });
    robot.wait(300);
    robot.picture(code);
    robot.tap("OK");
  };
  show("btn_inputcode");
  robot.tap("Campaign codes");
  awaitPage("campaigns");
  robot.tapAt(FIRST_CAMPAIGN);
  handIn("WINTER", "This code is not valid.");
  handIn("HARVEST", "The present is in your mailbox.");
  robot.wait(300);
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::OptionSetting); });
  robot.open(Id::Postbox);
  robot.until([&] { return robot.sees("Thank you for the harvest!"); });
}

TEST_F(Options, WhoHasLeftThemHearsOfAWrongCodeButSeesNoPage) {
  // The answer is held back for a second and the robot does not wait for the network, so the
  // settings are closed while the request is still under way.
  robot.rig().web().next("/api/campaign_code/check",
                         [](WebServer::Reply&) { std::this_thread::sleep_for(std::chrono::seconds(1)); });
  robot.rig().waitsForNetwork = false;
  CampaginCodeHelper::RequestCampaginCode_C2WEB("WINTER");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::OptionSetting); });
  robot.until([&] { return robot.sees("This code is not valid."); });
  EXPECT_FALSE(WebViewHelper::IsOpenWebView());
}

TEST(CampaignPages, TitlesAreTextAndPagesWithoutTheirMarksStayAsTheyAre) {
  using namespace HtmlStringHelper;
  const std::string list = R"(<b><i></div><p><div class="event_unit">{cpgn_title}, {cpgn_date}</div> end)";
  // The title's special characters become numeric entities, and a title that reads "{cpgn_date}"
  // is not filled in a second time. The functions are numbered by position, 1 and 2, not by the
  // ids 7 and 8. The time 1425686400 is 16501 whole days after 1970/1/1, which is 2015/3/7.
  const std::string page = listPage(list, {{7, 1425686400, "<script>\"&'"}, {8, 0, "{cpgn_date}"}});
  EXPECT_EQ(page,
            "<b><i></div><div class=\"event_unit\" onClick='loadCampaginContents1()'>&#60;script&#62;&#34;&#38;&#39;, "
            "2015/3/7</div>\n<div class=\"event_unit\" onClick='loadCampaginContents2()'>{cpgn_date}, 1970/1/1</div>\n"
            "<SCRIPT>function loadCampaginContents1(){window.location.href ='parameter=campaginlist_1';}\n"
            "function loadCampaginContents2(){window.location.href ='parameter=campaginlist_2';}\n"
            "</SCRIPT>\n</body></html>");
  // Of 2500 campaigns the first 200 are listed and the rest dropped.
  const std::string ofMany = listPage(list, kv_List<CCampaignData>(2500));
  EXPECT_NE(ofMany.find("loadCampaginContents200()"), ofMany.npos);
  EXPECT_EQ(ofMany.find("loadCampaginContents201()"), ofMany.npos);
  const std::string form =
      "<input type=\"text\" name=\"code\" ><button type=\"button\" >Send<button class=\"b\" name=\"back\">{script}";
  EXPECT_NE(contentsPage(form).find("getElementsByName('code')"), std::string::npos);
  // Pages that lack a mark come back unchanged from both functions: an empty one, a list cut
  // within "event_unit", a form that ends after "<button ", and one whose input begins at "ame=".
  for (const std::string& broken : {std::string(), list.substr(0, 30), form.substr(0, 40), form.substr(20)}) {
    EXPECT_EQ(listPage(broken, {{7, 0, "x"}}), broken);
    EXPECT_EQ(contentsPage(broken), broken);
  }
}

}  // namespace
