/*
 * Checks the forms by which a document ties data and click handlers to properties of its controls.
 * The fixture opens one layer and keeps a reference to its form container; tests hand over a list
 * of values, which go to the data forms by position, and then read the properties back. Some tests
 * replace the form lists in place, which takes effect at the next call. Misses and handler calls
 * are followed through the logs of the stage.
 */
#include "ui/documents/data_forms.h"

#include "base/bytes.h"
#include "document_stage.h"
#include "ui/controls/group.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"

namespace {

const std::string CONTROLS = "<Component type='LABEL' customid='name'/><Component type='GROUP' customid='box'/>";
// The position of a form is its index in the tests: 0 is the text, 1 visible, 2 the width and 3
// the height.
const std::string FORMS =
    "<DataForm customid='name' property='text' value='Potion' empty='-'/>"
    "<DataForm customid='box' property='visible' empty='true'/>"
    "<DataForm customid='box' property='width' value='30'/>"
    "<DataForm customid='box' property='height' value='' empty='5'/>"
    "<EventForm customid='box' property='evt_click'/>";

struct DataFormsTest : DocumentStage {
  static std::string shown(const kv_Ref<kv_CoreLayerUI>& of) {
    std::string text = of->FindCustomId("name")->getProperty("text").text();
    for (const char* property : {"visible", "width", "height"})
      text += ' ' + of->FindCustomId("box")->getProperty(property).text();
    return text;
  }

  kv_Ref<kv_CoreLayerUI> layer = open(uiDocument("", CONTROLS, FORMS));
  // Refers into the layer, so it must be declared after it and is valid as long as the layer
  // lives.
  kv_DataFormContainer& forms = layer->DataFormContainer();
};

TEST_F(DataFormsTest, ValuesGoToTheirPlaces) {
  EXPECT_EQ(shown(layer), "Potion false 30 0") << "the document's, or none";
  // There are four data forms, so the fifth value is dropped. A shorter list, as in the next call,
  // leaves the remaining properties as they are.
  forms.setDataFormSource({12, true, "40", 7, "too many"});
  EXPECT_EQ(shown(layer), "12 true 40 7");
  forms.setDataFormSource({"Ether"});
  EXPECT_EQ(shown(layer), "Ether true 40 7");
  forms.ClearDataForm();
  // Clearing writes the empty text of each form. The width form has none, so 40 stays.
  EXPECT_EQ(shown(layer), "- true 40 5");
  forms.InitDataForm();
  EXPECT_EQ(shown(layer), "Potion false 40 5");
  EXPECT_FALSE(forms.SetDataFormProperty(4, "x") || forms.SetDataFormProperty(-1, "x"));
}

TEST_F(DataFormsTest, OnlyTrueSetsAFlagUnlessItIsHandedOverDirectly) {
  const kv_CoreControl& box = *layer->FindCustomId("box");
  for (const kv_UIValue& value : {kv_UIValue("TRUE"), kv_UIValue("1"), kv_UIValue(1), kv_UIValue()}) {
    // Shows the box first, so that the false below must come from the value under test.
    forms.setDataFormSource({"", "true"});
    EXPECT_TRUE(box.visible());
    forms.setDataFormSource({"", value});
    EXPECT_FALSE(box.visible()) << value.text();
  }
  // Set directly by index, the number 1 counts as true, though the same number in a data source
  // hid the box above.
  EXPECT_TRUE(forms.SetDataFormProperty(1, 1));
  EXPECT_TRUE(box.visible());
}

TEST_F(DataFormsTest, HandlersReplaceEachOtherAndOnlyDataInvalidates) {
  struct Watched : kv_Group {
    // Records the reasons from creation on and is not cleared, so the last expectation also proves
    // that adding, registering and tapping the button invalidated nothing.
    void Invalidate(int reason) override { reasons.push_back(reason); }
    std::vector<int> reasons;
  };
  const auto button = kv_ControlFactory::Create<Watched>();
  button->SetCustomID("button");
  // A child added by hand is not found by its id until it is registered, and it needs its custom
  // id before that.
  layer->AddChild(button), layer->RegisterControlId(button.get());
  forms.dataForms = {{"button", "width"}};
  forms.eventForms = {{"button"}};

  forms.setEventFormSource({[&] { log->add("first"); }, [&] { log->add("too many"); }});
  tap(50, 50);
  // Replaces the handler of form 0. Were it added instead, the second tap would log first once
  // more.
  EXPECT_TRUE(forms.SetEventFormProperty(0, [&] { log->add("second"); }));
  tap(50, 50);
  EXPECT_EQ(log->take(), "first second");
  forms.setDataFormSource({80});
  EXPECT_EQ(button->reasons, std::vector{4098});
}

TEST_F(DataFormsTest, AFormThatNamesNothingIsAMissAndTheNextIsFilled) {
  forms.dataForms = {{"lost", "width"}, {"box", "text"}, {"box", "width"}};
  forms.setDataFormSource({1, 2, 3});
  // The two failures are told differently: an unknown control by its custom id, an unknown
  // property by the property name. The third form is still filled.
  EXPECT_EQ(misses->take(), "control:lost control:text");
  EXPECT_EQ(layer->FindCustomId("box")->width(), 3);
  EXPECT_FALSE(forms.SetDataFormProperty(1, "x"));
}

TEST_F(DataFormsTest, ListsAndScreensCanBeSetLikeAnyControl) {
  // A form may name the screen itself, and a property may be a path: Parent.isPatternBG goes from
  // the list to the page. 1e999 is too large for a double, and the scroll position stays 0.
  const auto page = open(uiDocument("customid='page'", "<Component type='LIST' customid='list' layout_h='true'/>",
                                    "<DataForm customid='page' property='modeless' value='false'/>"
                                    "<DataForm customid='list' property='Parent.isPatternBG' value='true'/>"
                                    "<DataForm customid='list' property='verticalLayout' value='true'/>"
                                    "<DataForm customid='list' property='itemgab' value='7'/>"
                                    "<DataForm customid='list' property='scrollBarDisplayMode' value='fixed'/>"
                                    "<DataForm customid='list' property='verticalScrollPosition' value='1e999'/>"
                                    "<DataForm customid='list' property='selectedIndex' value='2'/>"));
  EXPECT_FALSE(page->modeless);
  EXPECT_TRUE(page->isPatternBG);
  const auto& list = *page->FindCustomId<kv_ListControl>("list");
  EXPECT_TRUE(list.verticalLayout());
  EXPECT_EQ(list.itemgab(), 7);
  EXPECT_EQ(list.scrollBarDisplayMode, "fixed");
  EXPECT_EQ(list.verticalScrollPosition(), 0);
  EXPECT_EQ(list.selectedIndex(), 2);
}

TEST_F(DataFormsTest, BothFormsKeepNoneApartFromTheEmptyText) {
  EXPECT_EQ(xml(read(binary(read(xml(layer))))), xml(layer));

  forms.dataForms = {{"name", "text", "null"}};
  kv_ByteWriter out;
  // The binary form writes the text null for a value that is absent, here the empty text. A real
  // value of null looks the same there and reads back as none, while XML keeps the two apart.
  out.i32(1), out.text("name"), out.text("text"), out.text("null"), out.text("null");
  // After the event form come the counts of animations and play infos, both zero.
  out.i32(1), out.text("box"), out.text("evt_click"), out.i16(0), out.i16(0);
  EXPECT_TRUE(binary(layer).ends_with(out.bytes));
  EXPECT_EQ(read(xml(layer))->DataFormContainer().dataForms.at(0).value, "null");
  EXPECT_FALSE(read(binary(layer))->DataFormContainer().dataForms.at(0).value);
}

}  // namespace
