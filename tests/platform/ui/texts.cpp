// Tests the chosen language, and how it changes the format of numbers.
#include "ui/texts.h"

#include <gtest/gtest.h>

#include "core/text.h"
#include "tests/platform/scratch.h"

// Checks how imported terms and the chosen language affect number formats and translations. The
// language outlives a test, so each test returns to English at the end.
TEST(Texts, FormatNumbersForTheLanguage) {
    TemporaryDataFolder scratch;
    // NumberMarks holds the mark between groups of digits, then the decimal mark.
    EXPECT_EQ(Texts::ImportCsv("Term,English [en],German [de]\nNumberMarks,\",.\",\".,\"\n"), "");
    EXPECT_EQ(Format("{0:n0} {1:#,0.##} {1:0.#}", 1234567, 1234.5), "1,234,567 1,234.5 1234.5");
    EXPECT_TRUE(Texts::SetLanguage("German"));
    EXPECT_EQ(Format("{0:n0} {1:#,0.##} {1:0.#}", 1234567, 1234.5), "1.234.567 1.234,5 1234.5")
        << "formats without groups must stay the same, since data uses them";
    EXPECT_TRUE(Texts::SetLanguage("English"));
}

TEST(Texts, UseAChosenLanguageThatOnlyTheServerHas) {
    TemporaryDataFolder scratch;
    const char *builtInTerms = "Term,English,German\nPlay,Play,Spielen\n",
               *serverTerms = "Term,English,French\nPlay,Play,Jouer\n";
    EXPECT_EQ(Texts::ImportCsv(serverTerms), "");
    EXPECT_TRUE(Texts::SetLanguage("French"));
    EXPECT_EQ(Texts::ImportCsv(builtInTerms), "");  // as after a restart
    // The import has no French, so English takes over, but the choice must be remembered: the next
    // import brings French back without another SetLanguage.
    EXPECT_EQ(Texts::Language(), "English");
    EXPECT_EQ(Texts::ImportCsv(serverTerms), "");
    EXPECT_EQ(Texts::Translate("Play"), "Jouer");
    EXPECT_TRUE(Texts::SetLanguage("English"));
}
