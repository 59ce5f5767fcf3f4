/*
 * Checks how layouts become objects, by writing small XML files into temporary assets, loading
 * them on a stage and looking at the result. Two components do most of the work: Lamp reads fields
 * of many kinds and logs its callbacks to a shared list, while Street looks for its children. The
 * tests go through filling, the order of callbacks, layouts within layouts, placement, the
 * messages for broken input, and pools that make their objects from a template. First frames
 * happen when a test asks the stepped loop for one.
 */
#include "engine/stage/objects/template.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/pool.h"
#include "engine/stage/objects/stage.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"
#include "testing/temporary_assets.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Global because lamps are made by name from a layout, where a test can't hand them a list of its
// own.
std::vector<std::string> calls;

class Lamp : public Component {
 public:
  enum class Light { Warm, Cold };

  std::string text;
  int count = 1;
  float strength = 1;
  bool is_on = false;
  // A default other than zero can show that a lamp whose layout gives no duration keeps this one.
  Seconds duration{2};
  Color color;
  Light light = Light::Warm;

 private:
  void Bind(Fields& fields) override {
    fields.Value("text", text);
    fields.Value("count", count);
    fields.Value("strength", strength);
    fields.Value("on", is_on);
    fields.Value("duration", duration);
    fields.Value("color", color);
    fields.Value("light", light, {{"warm", Light::Warm}, {"cold", Light::Cold}});
  }
  void OnCreate() override { calls.push_back(Owner().Name() + " created"); }
  void OnEnable() override { calls.push_back(Owner().Name() + " enabled"); }
  void OnStart() override { calls.push_back(Owner().Name() + " started"); }
  void OnDestroy() override { calls.push_back(Owner().Name() + " destroyed"); }
};
const LayoutTag<Lamp> LampTag("Lamp");

class Street : public Component {
 public:
  // Looked up while the component is constructed, which works because an element's children are
  // made before its components.
  Ref<Lamp> first = Child("First");
  Ref<Object> sign = Child("Sign");
  Ref<Lamp> missing;
  // Takes the lamps among the children of Row, in their order and whether active or not; Sign has
  // no Lamp and is left out.
  std::vector<Ref<Lamp>> row = Child("Row");
  Template spare = Child("Spare");

 private:
  // `missing` may stay empty, whereas a layout without the "First" that `Child` asks for fails to
  // load.
  void Bind(Fields& fields) override { fields.OptionalChild("Missing", missing); }
};
const LayoutTag<Street> StreetTag("Street");

// Has nothing to read; it exists to be named in `with`, as Wire does, and shows that the
// components of several layers add up.
class Hinge : public Component {};
const LayoutTag<Hinge> HingeTag("Hinge");
class Wire : public Component {};
const LayoutTag<Wire> WireTag("Wire");

constexpr auto StreetLayout = R"(
<Street id="street">
  <Object name="Row">
    <Lamp name="First" text="Hello" count="3" strength=".5" on="true" duration="0.25"
          color="#FF000080" light="cold"/>
    <Object name="Sign"/>
    <Lamp name="Second" active="false"/>
  </Object>
  <Template name="Spare"><Lamp name="Spare lamp"/></Template>
</Street>)";

class TemplateTest : public testing::Test {
 protected:
  // The list outlives a test, so what lamps of an earlier one logged has to go first.
  TemplateTest() { calls.clear(); }

  void Write(const std::string& address, const std::string& text) {
    assets.Write("layouts/" + address + ".xml", text);
  }

  // Hands over the log and empties it, so that the next expectation sees just what has happened
  // since.
  std::vector<std::string> Calls() { return std::exchange(calls, {}); }

  Testing::TemporaryAssets assets;
  Testing::SteppedLoop main;
  // Declared last because it is built on the loop of `main`; it is therefore destroyed before the
  // loop and the assets are.
  Stage stage{main.loop};
};

TEST_F(TemplateTest, ALayoutFillsTheFieldsOfItsComponents) {
  Write("Street", StreetLayout);
  Object* scene = stage.LoadScene("Street");
  ASSERT_TRUE(scene);
  EXPECT_EQ(stage.Find("street"), scene);

  const Street& street = *scene->Get<Street>();
  EXPECT_EQ(street.sign->Name(), "Sign");
  EXPECT_FALSE(street.missing);
  EXPECT_THAT(street.row, ElementsAre(street.first, scene->Child("Second")->Get<Lamp>()));

  const Lamp& lamp = *street.first;
  EXPECT_EQ(lamp.text, "Hello");
  EXPECT_EQ(lamp.count, 3);
  EXPECT_EQ(lamp.strength, 0.5f);
  EXPECT_TRUE(lamp.is_on);
  EXPECT_EQ(lamp.duration, Seconds(0.25));
  // The last two digits of the colour are its alpha: hexadecimal 80 is 128 of 255.
  EXPECT_EQ(lamp.color, Color::FromHex(0xFF0000, 128 / 255.0f));
  EXPECT_EQ(lamp.light, Lamp::Light::Cold);
  EXPECT_EQ(street.row[1]->duration, Seconds(2));

  scene->DestroyNow();
  // The id has to go with its object, or `Find` would give out one that is destroyed.
  EXPECT_EQ(stage.Find("street"), nullptr);
}

TEST_F(TemplateTest, ScenesStandBesideEachOtherAndOneIsActive) {
  Write("Lit", "<Lamp/>");
  Object* first = stage.LoadScene("Lit");
  Object* second = stage.LoadScene("Lit");
  EXPECT_THAT(stage.Root().Children(), ElementsAre(first, second));
  EXPECT_EQ(&stage.ActiveScene(), second);
  stage.SetActiveScene(*first);
  EXPECT_EQ(&stage.ActiveScene(), first);
  // The active scene goes, and the one that is left takes over.
  first->DestroyNow();
  EXPECT_EQ(&stage.ActiveScene(), second);
}

TEST_F(TemplateTest, AllAreCreatedAndEnabledBeforeAnyHasItsFirstFrame) {
  // The inactive c is created along with the others, but neither enabled nor started with them.
  Write("Two", R"(<Lamp name="a"><Lamp name="b"/><Lamp name="c" active="false"/></Lamp>)");
  Object* scene = stage.LoadScene("Two");
  EXPECT_THAT(Calls(),
              ElementsAre("a created", "b created", "c created", "a enabled", "b enabled"));
  main.Frame();
  EXPECT_THAT(Calls(), ElementsAre("a started", "b started"));
  scene->Child("c")->SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("c enabled"));
}

TEST_F(TemplateTest, AHiddenTemplateIsCreatedNowAndEnabledWhenItIsShown) {
  Write("Street", StreetLayout);
  const Template spare = stage.LoadScene("Street")->Get<Street>()->spare;
  // Throws away what loading the scene has logged, so that the spare lamp's calls stand alone.
  Calls();
  Object& lamp = spare.MakeHidden(stage.Root());
  EXPECT_THAT(Calls(), ElementsAre("Spare lamp created"));
  lamp.SetActive(true);
  EXPECT_THAT(Calls(), ElementsAre("Spare lamp enabled"));
}

TEST_F(TemplateTest, AnElementCanStandForAnotherLayout) {
  Write("Plaque", R"(
    <Lamp text="Nobody" count="7" size="100 50" with="Hinge"><Lamp name="Ring"/></Lamp>)");
  Write("Duel", R"(
    <Object>
      <Plaque name="You" text="Ann" with="Wire"><Lamp name="Extra"/></Plaque>
      <Plaque name="Rival" offset="0 100"/>
    </Object>)");
  Object* duel = stage.LoadScene("Duel");
  ASSERT_TRUE(duel);
  EXPECT_EQ(duel->Child("You")->Get<Lamp>()->text, "Ann");
  EXPECT_EQ(duel->Child("You")->Get<Lamp>()->count, 7);
  // Ring comes from the layout, Extra from the element that stands for it.
  EXPECT_EQ(duel->Child("You")->Children().size(), 2u);
  EXPECT_TRUE(duel->Child("You")->Get<Hinge>());
  EXPECT_TRUE(duel->Child("You")->Get<Wire>());
  EXPECT_EQ(duel->Child("Rival")->Get<Lamp>()->text, "Nobody");
  // The size comes from the layout's root and the offset from the element, so attributes of both
  // layers apply side by side.
  EXPECT_EQ(duel->Child("Rival")->Size(), Vector2(100, 50));
  EXPECT_EQ(duel->Child("Rival")->Position(), Vector2(0, 100));
}

TEST_F(TemplateTest, AnElementCanSayWhatIsInsideTheLayoutItStandsFor) {
  Write("Plaque", R"(
    <Object><Lamp name="Ring" text="Nobody" count="7"><Lamp name="Glow"/></Lamp></Object>)");
  Write("Seat", R"(
    <Object>
      <Plaque name="Near" Ring.text="Somebody" Ring.count="8" Ring.size="10 20"/>
      <Plaque name="Far"/>
    </Object>)");
  // Three layouts speak of the same lamp. Its text is Nobody in Plaque, Somebody in Seat and Ann
  // here, and the outermost counts; its count is 7, then 8, and stays so because nothing is said
  // of it here. Glow lies inside Ring, yet Near.Glow reaches it, so a path may leave out a step.
  Write("Duel", R"(<Seat Near.Ring.text="Ann" Near.Glow.active="false" Far.offset="0 100"/>)");
  const Object& duel = *stage.LoadScene("Duel");
  const Lamp& near = *duel.Child("Near/Ring")->Get<Lamp>();
  EXPECT_EQ(near.text, "Ann");
  EXPECT_EQ(near.count, 8);
  EXPECT_EQ(near.Owner().Size(), Vector2(10, 20));
  EXPECT_FALSE(near.Owner().Child("Glow")->IsActive());
  EXPECT_EQ(duel.Child("Far/Ring")->Get<Lamp>()->text, "Nobody");
  EXPECT_EQ(duel.Child("Far")->Position(), Vector2(0, 100));
}

TEST_F(TemplateTest, APlaceIsWrittenAsADesignerSeesIt) {
  Write("Panel", R"(
    <Object size="1000 2000">
      <Object name="stretched" anchor="stretch" margin="10 20 30 40"/>
      <Object name="top" anchor="top" size="100% 100" margin="50 0 50 0"/>
      <Object name="corner" anchor="bottom right" size="100 200" margin="24" offset="-1 2"/>
      <Object name="quarter" anchor="25% top" size="100 100"/>
      <Object name="half" size="50% 10" scale="2" rotation="90" pivot="0 0.5"/>
    </Object>)");
  const Object& panel = *stage.LoadScene("Panel");
  const auto area_of = [&](const char* name) {
    const Object& child = *panel.Child(name);
    const Rect area = child.Area();
    // Measures the lower left corner from that of the panel, with y upwards. Position and area are
    // added up, so an object's pivot makes no difference to the numbers.
    return Rect{child.LocalPosition() + area.position - panel.Area().position, area.size};
  };
  // Margins run left, top, right, bottom: the width is 1000 - 10 - 30 = 960, the height 2000 - 20
  // - 40 = 1940, and the corner lies at the left and bottom margins.
  EXPECT_EQ(area_of("stretched"), (Rect{{10, 40}, {960, 1940}}));
  // 100% means what the margins leave, 1000 - 50 - 50 = 900.
  EXPECT_EQ(area_of("top"), (Rect{{50, 1900}, {900, 100}}));
  EXPECT_EQ(area_of("corner"), (Rect{{1000 - 100 - 24 - 1, 24 + 2}, {100, 200}}));
  // 25% is a share of the room that the object leaves free: (1000 - 100) / 4 = 225.
  EXPECT_EQ(area_of("quarter"), (Rect{{225, 1900}, {100, 100}}));
  // Without an anchor it is centred: (1000 - 500) / 2 = 250 and (2000 - 10) / 2 = 995. Scale and
  // rotation don't enter the area.
  EXPECT_EQ(area_of("half"), (Rect{{250, 995}, {500, 10}}));
  EXPECT_EQ(panel.Child("half")->Scale(), Vector2(2, 2));
}

TEST_F(TemplateTest, WhatIsBrokenIsNamedWithItsLineAndLeavesNothing) {
  // Post.name fails although there is a Post: names are read while the tree is filled, before
  // dotted attributes are passed on, so this one stays unread. Broken inside Broken is opened
  // once, and fails when the name turns up again within it.
  struct {
    const char* layout;
    const char* line_and_reason;
  } const cases[] = {
      {"<Lamp>\n <Lampp/>\n</Lamp>", "2: There is no component and no layout \"Lampp\""},
      {"<Lamp with='Lamp Post'/>", "1: There is no component \"Post\""},
      {"<Lamp>\n<Street/></Lamp>", "2: Street needs a child \"First\" with the component Lamp"},
      {"<Lamp>\n\n<Lamp strenght='3'/></Lamp>", "3: Nothing here reads \"strenght\""},
      {"<Lamp>\n<Lamp Post.count='3'/></Lamp>", "2: There is no child \"Post\""},
      {"<Lamp Post.name='Pole'>\n<Lamp name='Post'/></Lamp>",
       "1: Nothing here reads \"Post.name\""},
      {"<Lamp Post.count='3x'>\n<Lamp name='Post'/></Lamp>",
       "1: \"Post.count\" should be a whole number, not \"3x\""},
      {"<Lamp count='3x'/>", "1: \"count\" should be a whole number, not \"3x\""},
      {"<Lamp strength='3 4'/>", "1: \"strength\" should be a number, not \"3 4\""},
      {"<Lamp strength='nan'/>", "1: \"strength\" should be a number, not \"nan\""},
      {"<Lamp light='dim'/>", "1: \"light\" should be one of warm, cold, not \"dim\""},
      {"<Lamp color='#FFF'/>", "1: \"color\" should be a colour like #FFD84A, not \"#FFF\""},
      {"<Lamp color='red'/>", "1: \"color\" should be a colour like #FFD84A, not \"red\""},
      {"<Lamp size='10'/>", "1: \"size\" should be a width and a height like 100% 96, not \"10\""},
      {"<Lamp>Hello</Lamp>", "1: A text has to be an attribute"},
      {"<Lamp>\n <Lamp>\n</Lamp>", "3: Start-end tags mismatch"},
      {"<Lamp><Broken/></Lamp>", "1: \"Broken\" holds itself"},
      {"", "1: No document element found"},
  };
  Testing::ConsoleTexts messages;
  for (const auto& [layout, line_and_reason] : cases) {
    messages.clear();
    const Testing::TemporaryAssets changed;  // the same layout isn't read again
    changed.Write("layouts/Broken.xml", layout);
    changed.Write("layouts/Street.xml", StreetLayout);
    EXPECT_EQ(stage.LoadScene("Broken"), nullptr);
    const std::string file = changed.Path() / "layouts/Broken.xml";
    EXPECT_THAT(messages, ElementsAre(file + ":" + line_and_reason));
  }
  // Looked at once after all cases: the failed trees are destroyed, and as none of them had begun,
  // no lamp has logged a call.
  EXPECT_THAT(stage.Root().Children(), IsEmpty());
  EXPECT_THAT(calls, IsEmpty());
}

TEST_F(TemplateTest, AMissingLayoutIsNamed) {
  EXPECT_EQ(stage.LoadScene("Nowhere"), nullptr);
  EXPECT_THROW(Template("Nowhere"), LayoutError);
  // Making from an empty template is a mistake in the program and not in a layout, hence the other
  // kind of exception.
  EXPECT_THROW(Template().Make(stage.Root()), std::logic_error);
}

TEST_F(TemplateTest, APoolUsesObjectsAgainAndNoticesADoubleReturn) {
  Testing::ConsoleTexts messages;
  Write("Stone", R"(<Lamp name="stone"/>)");
  Object& board = stage.Root().AddChild("board");
  {
    Pool<Lamp> pool(Template("Stone"), board);
    Lamp& a = pool.Take();
    EXPECT_FALSE(a.Owner().IsActive());
    a.Owner().SetActive(true);
    pool.Return(a);
    EXPECT_FALSE(a.Owner().IsActive());
    EXPECT_THAT(messages, IsEmpty());
    pool.Return(a);
    EXPECT_THAT(messages, ElementsAre("stone has been returned to its pool twice."));
    EXPECT_EQ(&pool.Take(), &a);
    // Had the second return been stored as well, this call would give out the same lamp again.
    EXPECT_NE(&pool.Take(), &a);
    pool.Return(a);
    EXPECT_EQ(board.Children().size(), 2u);
  }
  // The lamp that was returned goes with the pool; the one still taken stays on the board.
  EXPECT_EQ(board.Children().size(), 1u);
}

TEST_F(TemplateTest, APoolIsFilledKeepsAFewAndPutsThemRight) {
  Write("Stone", R"(<Lamp offset="1 2" rotation="30" scale="1.6"/>)");
  Object& board = stage.Root().AddChild("board");
  // Two are made in advance, and at most two are kept once they come back.
  Pool pool(Template("Stone"), board, 2, 2);
  EXPECT_EQ(board.Children().size(), 2u);

  Object& stone = pool.Take();
  const Placement made = stone.GetPlacement();
  stone.SetPosition({5, 5});
  stone.SetRotation(0);
  stone.SetScale(0);
  Object& second = pool.Take();
  Object& third = pool.Take();
  // The first stone comes back last, when two are kept already, so it is the one to go. It is
  // still there until the frame, which is why its placement can be read after the return.
  for (Object* used : {&third, &second, &stone}) pool.Return(*used);
  EXPECT_EQ(stone.GetPlacement(), made);
  main.Frame();
  EXPECT_THAT(board.Children(), ElementsAre(&second, &third));
}

}  // namespace
}  // namespace Engine
