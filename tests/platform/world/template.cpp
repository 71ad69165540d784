// Layouts from texts: the tree, the values, and fields that bind by their names.
#include "world/template.h"

#include <gtest/gtest.h>

#include "files.h"
#include "world/world.h"

namespace {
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
    int size = 12;
    FIELDS(text, term, size)
};
COMPONENT(Words, Shape)
class Typing : public Component {
public:
    Ref<Words> label;
    Event<> OnSubmit;
    FIELDS(label, OnSubmit)
};
COMPONENT(Typing, Component)
class NamedRow : public Component {
public:
    Ref<Words> labelName, labelTitle;
    FIELDS(labelName, labelTitle)
};
COMPONENT(NamedRow, Component)
class Search : public Component {
public:
    Ref<Words> labelTitle;
    Ref<Typing> input;
    std::vector<Ref<NamedRow>> row;
    Ref<Object> btnClose;
    Color rowColor;
    Ref<Tune> sound;
    Curve fade;
    std::string inClip;
    int submitted = 0;
    void OnSearchSubmit() { ++submitted; }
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
    Ref<Object> none;
    FIELDS(infos, one, none)
};
COMPONENT(Book, Component)

struct Templates : testing::Test {
    Files files;
    World world;
    void SetUp() override {
        AddReader("tune", TypeOf<Tune>(), [](ByteView) { return std::make_unique<Tune>(); });
        files.texts = {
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
    std::unique_ptr<Template> Read(std::string_view text) { return ReadTemplate("Test", text); }
};

TEST_F(Templates, BindByName) {
    Ref<Object> source = FindTemplate("UI/Search");
    ASSERT_TRUE(source);
    EXPECT_TRUE(files.reports.empty()) << files.reports[0];
    auto panel = source->Get<Search>();
    ASSERT_TRUE(panel->labelTitle && panel->input && panel->btnClose && panel->sound);
    EXPECT_EQ(panel->labelTitle->term, "FriendSearch");
    EXPECT_EQ(panel->labelTitle->size, 32);
    ASSERT_EQ(panel->row.size(), 3u);
    EXPECT_EQ(panel->row[1]->Host()->name, "row1");
    EXPECT_EQ(panel->row[1]->labelName->size, 24);
    EXPECT_EQ(panel->row[0]->labelName->size, 12);
    EXPECT_EQ(panel->input->label->text, "type here");
    EXPECT_EQ(panel->btnClose->LocalPosition(), Vector3(0, -150, 0));
    EXPECT_EQ(panel->fade.ease, EEase::Smooth);
    EXPECT_EQ(panel->fade.keys, (std::vector<Vector2>{{0, 0}, {0.6f, 1.1f}, {1, 1}}));
    EXPECT_EQ(panel->rowColor, (Color{1, 215 / 255.f, 94 / 255.f, 1}));
    EXPECT_EQ(panel->inClip, "SearchIntro");

    auto a = source->Copy(), b = source->Copy();
    auto copy = a->Get<Search>();
    EXPECT_EQ(copy->row[2]->Host()->Above<Search>(), copy);
    copy->input->OnSubmit();
    EXPECT_EQ(copy->submitted, 1);
    EXPECT_EQ(b->Get<Search>()->submitted + panel->submitted, 0);
    EXPECT_TRUE(CheckTemplate("UI/Search").empty());
}

TEST_F(Templates, BindInsideRecords) {
    auto read = Read(R"(- Book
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
    auto book = read->root->Get<Book>();
    ASSERT_EQ(book->infos.size(), 2u);
    EXPECT_EQ(book->infos[0].name->text, "first");
    EXPECT_EQ(book->infos[0].button->name, "button");
    EXPECT_EQ(book->infos[1].button->name, "other");
    EXPECT_EQ(book->infos[1].type, 5);
    EXPECT_EQ(book->one.name->text, "third");
    EXPECT_FALSE(book->none);
    EXPECT_TRUE(read->findings.empty());
    auto unbound = CheckTemplate(*read);
    ASSERT_EQ(unbound.size(), 1u);
    EXPECT_EQ(unbound[0].text, "Book: nothing is bound to Book.one.button");
}
