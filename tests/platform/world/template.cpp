// Reading templates: the tree, values, and fields bound by name.
#include "world/template.h"

#include <gtest/gtest.h>

#include <cstdio>

#include "core/bundle_rules.h"
#include "files.h"
#include "world/world.h"

namespace {
// An asset without content of its own. It serves to test references to assets, missing files and
// damaged ones.
class Tune : public Asset {};
}  // namespace

class Layer : public Component {
public:
    int depth = 0;
    FIELDS(depth)
};
COMPONENT(Layer, Component)
class Shape : public Component {
public:
    Color tint;
    FIELDS(tint)
};
COMPONENT(Shape, Component)
class Words : public Shape {
public:
    std::string text, term;
    // Tests rely on this default to recognize labels whose size no template has set.
    int size = 12;
    // Lists only the fields this class adds. Templates can still set tint on Words, since the
    // fields of Shape are found as well.
    FIELDS(text, term, size)
};
COMPONENT(Words, Shape)
class Typing : public Component {
public:
    Ref<Words> label;
    // Templates connect this event by text: a target object and the name of an operation on it.
    Event<> OnSubmit;
    FIELDS(label, OnSubmit)
};
COMPONENT(Typing, Component)
FOR_BUNDLES(Typing)
class NamedRow : public Component {
public:
    // Each name equals that of a child object in Kit/NamedRow, which is how the references are
    // filled without being written.
    Ref<Words> labelName, labelTitle;
    FIELDS(labelName, labelTitle)
};
COMPONENT(NamedRow, Component)
class Idea : public Component {
public:
    int size = 0;
    // Makes the class abstract, so no template can create it, though its name can still refer to a
    // component of a derived class.
    virtual void Think() = 0;
    FIELDS(size)
};
COMPONENT(Idea, Component)
class BrightIdea : public Idea {
    void Think() override {}
};
COMPONENT(BrightIdea, Idea)
class Search : public Component {
public:
    Ref<Words> labelTitle;
    Ref<Typing> input;
    // Filled from objects with numbered names: row1 becomes element 1. A template does not have to
    // write the list.
    std::vector<Ref<NamedRow>> row;
    Ref<Object> btnClose;
    Color rowColor;
    Ref<Tune> sound;
    Curve fade;
    std::string inClip;
    int submitCount = 0;
    // Can be called from a template because it is listed under OPERATIONS.
    void OnSearchSubmit() { ++submitCount; }
    FIELDS(labelTitle, input, row, btnClose, rowColor, sound, fade, inClip)
    OPERATIONS(OnSearchSubmit)
};
COMPONENT(Search, Component)
struct Chapter {
    Ref<Words> name;
    Ref<Object> button;
    int type = 0;
    FIELDS(name, button, type)
};
class Book : public Component {
public:
    std::vector<Chapter> infos;
    Chapter one;
    // Stays empty where a template writes none=none, even if there is an object called none.
    Ref<Object> none;
    FIELDS(infos, one, none)
};
COMPONENT(Book, Component)

struct Templates : testing::Test {
    // Declared before the world, so the assets outlive all objects that were made from them.
    TestAssets assets;
    World world;
    void SetUp() override {
        AddReader("tune", TypeOf<Tune>(), [](ByteView content) {
            // Empty content is the valid form here. Anything else counts as damaged, and this text
            // ends up in the report.
            if (!content.empty()) throw DataError("no notes");
            return std::make_unique<Tune>();
        });
        // The main template includes others from Kit and then changes parts of them by path:
        // row1/labelName reaches into the second of three included rows.
        assets.texts = {
            {"Sounds/Notice.tune", ""},
            {"UI/Search.template", R"(// a panel
- Search active=false
  Layer depth=1
  Search inClip="SearchIntro" rowColor=#FFD75E
         sound=<Sounds/Notice> fade=smooth[0: 0, 0.6: 1.1, 1: 1]
  - Window <Kit/Window> position=(0, 20, 0)
    - labelTitle
      Words term="FriendSearch" size=32
    - input <Kit/Input>
      Typing OnSubmit={target=/, call=OnSearchSubmit}
    - row[3] <Kit/NamedRow>
    - row1/labelName
      Words size=24
  - btnClose <Kit/Button> position=(0, -150, 0)
)"},
            {"Kit/Window.template", "- Window\n  Shape tint=#000000\n  - frame\n    Shape\n"},
            {"Kit/Input.template", "- Input\n  Typing\n  - label\n    Words text=\"type here\"\n"},
            {"Kit/NamedRow.template",
             "- NamedRow\n  NamedRow\n  - labelName\n    Words\n  - labelTitle\n    Words text=inner\n"},
            {"Kit/Button.template", "- Button\n  Shape\n"},
        };
    }
    // The name given here is why reports begin with "Test.template:", while the findings hold only
    // line and text.
    std::unique_ptr<Template> Read(std::string_view text) { return ReadTemplate("Test", text); }
};

TEST_F(Templates, BindFieldsByName) {
    Ref<Object> source = FindTemplate("UI/Search");
    ASSERT_TRUE(source);
    // The message is only evaluated if the check fails, so reading element 0 of an empty list does
    // not happen.
    EXPECT_TRUE(assets.reports.empty()) << assets.reports[0];
    auto panel = source->Get<Search>();
    // The checks below follow these references, so the test must stop here if one is empty.
    ASSERT_TRUE(panel->labelTitle && panel->input && panel->btnClose && panel->sound);
    EXPECT_EQ(panel->labelTitle->term, "FriendSearch");
    EXPECT_EQ(panel->labelTitle->size, 32);
    ASSERT_EQ(panel->row.size(), 3u);
    EXPECT_EQ(panel->row[1]->Host()->name, "row1");
    // Only row1 was changed to 24; row 0 keeps the 12 from the class, which shows that the
    // included rows do not share their labels.
    EXPECT_EQ(panel->row[1]->labelName->size, 24);
    EXPECT_EQ(panel->row[0]->labelName->size, 12);
    EXPECT_EQ(panel->input->label->text, "type here");
    EXPECT_EQ(panel->btnClose->LocalPosition(), Vector3(0, -150, 0));
    EXPECT_EQ(panel->fade.ease, EEase::Smooth);
    EXPECT_EQ(panel->fade.keys, (std::vector<Vector2>{{0, 0}, {0.6f, 1.1f}, {1, 1}}));
    // FF, D7 and 5E are 255, 215 and 94, each divided by 255. Without a fourth pair of digits,
    // alpha is 1.
    EXPECT_EQ(panel->rowColor, (Color{1, 215 / 255.f, 94 / 255.f, 1}));
    EXPECT_EQ(panel->inClip, "SearchIntro");

    auto a = source->Copy(), b = source->Copy();
    auto copy = a->Get<Search>();
    // References inside a copy must lead to the copy and not back to the source.
    EXPECT_EQ(copy->row[2]->Host()->Above<Search>(), copy);
    // The target "/" means the top of the tree that the event belongs to, so only this copy may
    // count the call; the next checks cover the other copy and the source.
    copy->input->OnSubmit();
    EXPECT_EQ(copy->submitCount, 1);
    EXPECT_EQ(b->Get<Search>()->submitCount + panel->submitCount, 0);
    EXPECT_TRUE(CheckTemplate("UI/Search").empty());
}

TEST_F(Templates, CopyTheirFieldValues) {
    auto panel = FindTemplate("UI/Search")->Copy();
    // The template is written with active=false, so its copy has to be shown before the world can
    // run it.
    panel->SetActive(true);
    world.Run(Seconds(0.1f));
    struct Case {
        const char* field;
        Value value;
    } cases[] = {
        {"labelTitle", panel->Find("labelTitle")->Get<Words>()},
        {"input", panel->Find("input")->Get<Typing>()},
        {"row.2", panel->Find("row2")->Get<NamedRow>()},
        {"row.3", {}},
        {"btnClose", panel->Find("btnClose")},
        {"rowColor.a", 1.f},
        {"sound", Load<Tune>("Sounds/Notice")},
        {"fade.ease", "Smooth"},
        {"fade.keys.1.y", 1.1f},
        {"inClip", "SearchIntro"},
    };
    // Reads fields by path, also into lists, colors and curves. An index past the end, like row.3,
    // gives an empty value, and the ease is given as its name.
    Variable fields = VariableOf(*panel->Get<Search>());
    for (const Case& test : cases) EXPECT_EQ(fields.Find(test.field).Get(), test.value) << test.field;
    // The eight names listed in FIELDS of Search. The member submitCount is not listed there and
    // so is not counted.
    EXPECT_EQ(fields.type->fields.size(), 8u);
}

TEST_F(Templates, BindFieldsInsideRecords) {
    auto layout = Read(R"(- Book
  Book infos=[{type=4}, {type=5, button=other}] none=none
  - infos0
    - name
      Words text=first
    - button
  - infos1
    - name
      Words text="second name"
  - other
  - one
    - name
      Words text=third
  - none
)");
    auto book = layout->root->Get<Book>();
    ASSERT_EQ(book->infos.size(), 2u);
    EXPECT_EQ(book->infos[0].name->text, "first");
    // Bound by name to the child of infos0, while the next record has its button written as the
    // object "other", outside infos1.
    EXPECT_EQ(book->infos[0].button->name, "button");
    EXPECT_EQ(book->infos[1].button->name, "other");
    EXPECT_EQ(book->infos[1].type, 5);
    EXPECT_EQ(book->one.name->text, "third");
    EXPECT_FALSE(book->none);
    // A field without an object is no error when reading. CheckTemplate reports it, but leaves out
    // the field "none", whose emptiness is written in the template.
    EXPECT_TRUE(layout->findings.empty());
    auto unboundFields = CheckTemplate(*layout);
    ASSERT_EQ(unboundFields.size(), 1u);
    EXPECT_EQ(unboundFields[0].text, "Book: nothing is bound to Book.one.button");
}

TEST_F(Templates, CanOverridePartsOfIncludedTemplates) {
    assets.texts["Kit/List.template"] = R"(- List
  Book none=none
  - infos0
    - name
      Words text=kit
  - one
    - button
    - name
      Words text=one
)";
    assets.texts["A.template"] = R"(- A
  - list <Kit/List>
    - infos0
      - name
        Words size=3
    - infos1
      - name
        Words text=new
    - one <Kit/Button>
      - button
    - none
    Shape
    Shape tint=#010203
  - <Kit/Button>
)";
    assets.texts["B.template"] = "- B\n  - list <Kit/List>\n";
    // Both templates include Kit/List, and only A changes it. The checks on B show that these
    // changes do not reach the shared template.
    auto a = FindTemplate("A")->Below<Book>(), b = FindTemplate("B")->Below<Book>();
    EXPECT_TRUE(assets.reports.empty()) << assets.reports[0];
    ASSERT_EQ(a->infos.size(), 2u);
    // The text comes from the kit and the size from A, so both lines apply to a single component.
    EXPECT_EQ(a->infos[0].name->text, "kit");
    EXPECT_EQ(a->infos[0].name->size, 3);
    EXPECT_EQ(a->infos[1].name->text, "new");
    // Giving "one" a template of its own replaces the included object. The new one takes index 1,
    // right after infos0, although A mentions infos1 before it.
    EXPECT_EQ(a->one.button->ParentPointer()->Get<Shape>()->Host()->Index(),
              1);  // the index of the object that it replaces
    EXPECT_FALSE(a->none);
    // Book and one Shape: the two Shape lines in A lead to a single component.
    EXPECT_EQ(a->Host()->Components().size(), 2u);
    // An included template without a name before it keeps the name from its own file.
    EXPECT_TRUE(FindTemplate("A")->Find("Button"));
    // The list has as many elements as there are numbered objects: one here, and two in A, which
    // adds infos1.
    ASSERT_EQ(b->infos.size(), 1u);
    EXPECT_EQ(b->infos[0].name->size, 12);
    EXPECT_EQ(b->one.name->text, "one");
}

TEST_F(Templates, ReadValuesByTheTypeOfTheirField) {
    struct Case {
        const char *field, *writtenValue, *value;
    } cases[] = {
        {"text", "word", "word"},
        {"text", "5", "5"},
        {"text", "true", "true"},
        {"text", R"("a \"b\"\n// c")", "a \"b\"\n// c"},
        {"text", "50% // a comment", "50%"},
        {"size", "-7", "-7"},
        {"size", "+2.0", "2"},
        {"tint", "#ff000080", "1 0 0 0.50196"},
        {"tint", "(1, 0.5, 0, 1)", "1 0.5 0 1"},
        {"tint.g", "0.25", "1 0.25 1 1"},
    };
    // The field decides how a value is read: 5 and true stay text for a string, while +2.0 fits an
    // integer because nothing is lost. Setting tint.g alone leaves the other parts at 1.
    for (const Case& test : cases) {
        auto layout = Read(std::string("- a\n  Words ") + test.field + "=" + test.writtenValue);
        ASSERT_TRUE(layout->root && layout->findings.empty()) << test.writtenValue;
        auto words = layout->root->Get<Words>();
        std::string value = words->text;
        if (std::string_view(test.field) == "size") value = std::to_string(words->size);
        // Picks tint and tint.g: "text" differs in its second letter and "size" in its first.
        if (test.field[1] == 'i' && test.field[0] == 't') {
            char text[64];
            // Five significant digits are enough to compare: the hex value 80 is 128, and 128 /
            // 255 prints as 0.50196.
            std::snprintf(text, sizeof text, "%.5g %.5g %.5g %.5g", words->tint.r, words->tint.g, words->tint.b,
                          words->tint.a);
            value = text;
        }
        EXPECT_EQ(value, test.value) << test.writtenValue;
    }
}

TEST_F(Templates, SetPropertiesOfObjects) {
    // Gives layer 3 the name Enemies, so that the template can use the name and the object gets
    // the number.
    assets.texts["layers.text"] = "3 Enemies yes\n";
    // Properties may go on over several lines, and even a value in parentheses may be split.
    auto layout = Read(R"(- "two words" active=false tag=BG_Sand
             layer=Enemies
  angles=(0, 90, 0) scale=(2, 2,
    2)
  Words enabled=false
  - child
    Search btnClose=/
)");
    EXPECT_EQ(layout->root->name, "two words");
    EXPECT_EQ(layout->root->tag, "BG_Sand");
    EXPECT_EQ(layout->root->Layer(), 3);
    EXPECT_EQ(layout->root->LocalScale(), Vector3(2));
    EXPECT_NEAR(layout->root->LocalAngles().y, 90, 1e-3f);
    EXPECT_FALSE(layout->root->IsActiveSelf() || layout->root->Get<Words>()->IsEnabled());
    // The path "/" leads to the top object, even when it is written on a component further down.
    EXPECT_EQ(layout->root->Below<Search>()->btnClose, layout->root);
}

TEST_F(Templates, LogErrorsAndLoadTheRest) {
    // A template that includes itself, and below it two that include each other. Neither kind can
    // be loaded, and the line that asks for one gets the same report as for a missing template.
    assets.texts["Loop.template"] = "- Loop\n  - again <Loop>\n";
    assets.texts["Ring1.template"] = "- Ring1\n  - next <Ring2>\n";
    assets.texts["Ring2.template"] = "- Ring2\n  - next <Ring1>\n";
    struct Case {
        const char *line, *report;
    } cases[] = {
        {"  Nonsense x=1\n    more=2", "2: there is no component Nonsense"},
        {"  Idea size=1", "2: Idea is abstract: use a derived class"},
        {"  Words siz=3", "2: siz: there is no such field"},
        {"  Words size=3.5", "2: size: this does not fit: 3.5"},
        {"  Words tint.g=nan", "2: tint.g: this does not fit: nan"},
        {"  Words size", "2: \"=\" is missing before the line's end"},
        {"  Words text=\"open", "2: a closing quote is missing"},
        {"  Words tint=(1, 2)", "2: tint: 4 numbers are needed, not 2"},
        {"  Words tint=(1, 2", "2: tint: \",\" is missing before the line's end"},
        {"  Search btnClose=nobody", "2: btnClose: there is nothing of the right type at nobody"},
        {"  Search sound=<Nothing>", "2: sound: there is no <Nothing> of the right type"},
        {"  - x <Nothing>", "2: there is no template <Nothing>"},
        {"  - x <Loop>", "2: there is no template <Loop>"},
        {"  - x <Ring1>", "2: there is no template <Ring1>"},
        {"  - x/y", "2: there is no object at this path"},
        {"  layer=Nobody", "2: layer: there is no layer Nobody"},
        {"- second", "2: a template can only have a single object at the top"},
        {"  Typing OnSubmit={target=., cal=A}", "2: OnSubmit: there is no field cal"},
    };
    for (const Case& test : cases) {
        assets.reports.clear();
        auto layout = Read(std::string("- a\n") + test.line + "\n  - last\n    Words text=last");
        ASSERT_FALSE(layout->findings.empty()) << test.line;
        EXPECT_EQ(std::to_string(layout->findings[0].line) + ": " + layout->findings[0].text, test.report);
        // The last report equals the first finding, so one bad line does not bring a different
        // message after it, for example for the continued line below Nonsense.
        EXPECT_EQ(assets.reports.back(), "Test.template:" + std::string(test.report));
        // After a second top object, "last" belongs to that one and not to the root, so this case
        // is left out.
        EXPECT_TRUE(test.line[0] == '-' || layout->root->Find("last")->Get<Words>()) << test.line;
    }
    EXPECT_FALSE(FindTemplate("Loop") || FindTemplate("Ring2") || FindTemplate("Missing"));
}

TEST_F(Templates, FindComponentsByTheirBaseClass) {
    assets.texts["Thinker.template"] = "- Thinker\n  BrightIdea\n";
    // The line names the base class and finds the BrightIdea that Thinker brings along, so it sets
    // a field instead of trying to create an abstract component.
    const auto layout = Read("- a <Thinker>\n  Idea size=3\n");
    EXPECT_TRUE(layout->findings.empty());
    EXPECT_EQ(layout->root->Get<BrightIdea>()->size, 3);
    // Adding the abstract class from code gives an empty reference and a report, not an exception.
    EXPECT_FALSE(layout->root->Add<Idea>());
    EXPECT_EQ(assets.reports.back(), "This class cannot be added, or has no COMPONENT line: Idea");
}

TEST_F(Templates, UsePlaceholdersForMissingAndDamagedAssets) {
    Tune placeholder;
    // The function refers to a local variable, so it has to be replaced at the end of the test,
    // before that variable is destroyed.
    SetPlaceholder(TypeOf<Tune>(), [&] { return Ref<Asset>(&placeholder); });
    // Any content makes the reader throw, so this file exists but counts as damaged.
    assets.texts["Torn.tune"] = "?";
    const std::pair<const char*, const char*> cases[] = {
        {"Nothing", "Test.template:2: sound: there is no <Nothing> of the right type"},
        {"Torn", "Test.template:2: sound: <Torn> is damaged: no notes"},
    };
    for (auto& [name, report] : cases) {
        assets.reports.clear();
        auto layout = Read("- a\n  Search sound=<" + std::string(name) + ">");
        EXPECT_TRUE(layout->root->Get<Search>()->sound == Ref<Tune>(&placeholder)) << name;
        // The placeholder fills the field, but the problem must still be reported, and exactly
        // once.
        EXPECT_EQ(assets.reports, std::vector<std::string>{report});
    }
    SetPlaceholder(TypeOf<Tune>(), [] { return Ref<Asset>(); });
}

TEST_F(Templates, FromBundlesCreateOnlyAllowedComponents) {
    // The bundle rules hold while this object lives, so it must exist before the template is read.
    const BundleRulesScope readingBundle(true);
    auto layout = Read("- a\n  Search\n  - b\n    Typing\n");
    ASSERT_EQ(layout->findings.size(), 1u);
    EXPECT_EQ(layout->findings[0].text, "bundles may not create Search");
    // Only the refused component is missing. Its object and the rest of the tree remain, with
    // Typing, which is marked by FOR_BUNDLES.
    EXPECT_EQ(TreeText(*layout->root), "- a\n  - b: Typing\n");
}

TEST_F(Templates, BindFieldsAcrossTheTopObjectsOfAScene) {
    // The first object refers to others that come later in the text, so paths can only be resolved
    // once the whole scene is read. Two objects are called b, and the path finds the one that has
    // Typing and inner.
    auto scene = ReadScene("S", "- a\n  Search btnClose=/b/inner input=/b\n- b\n  Typing\n  - inner\n- b\n");
    ASSERT_EQ(scene->roots.size(), 3u);
    EXPECT_TRUE(scene->findings.empty());
    EXPECT_EQ(scene->roots[0]->Get<Search>()->btnClose->name, "inner");
    EXPECT_TRUE(scene->roots[0]->Get<Search>()->input);
    EXPECT_EQ(TreeText(*scene->roots[1]), "- b: Typing\n  - inner\n");
}

TEST(TemplatesWithoutWorld, CanBeReadAndCopied) {
    TestAssets assets;
    assets.texts["Kit.template"] = "- Kit\n  Search btnClose=old\n  - old\n    - labelTitle\n      Words\n";
    // Replaces the object "old" with another Kit, which again contains an "old" of its own. The
    // second top object is not allowed in a template and causes the single finding.
    auto layout = ReadTemplate("Test", "- a <Kit>\n  - old <Kit>\n    Search inClip=x\n- b <Kit>\n  Search inClip=y\n");
    EXPECT_EQ(layout->findings.size(), 1u);
    auto search = layout->root->Get<Search>();
    EXPECT_FALSE(search->btnClose);  // Kit.template sets this field to the object `old`, which the layout replaces
    // The label was found by name two levels down, at old/old/labelTitle. Two parents up is the
    // object that replaced the first "old", whose Search has the value x.
    EXPECT_EQ(search->labelTitle->Host()->ParentPointer()->ParentPointer()->Get<Search>()->inClip, "x");
    // Copying and destroying must also work while there is no World.
    layout->root->Copy()->Destroy();
}
