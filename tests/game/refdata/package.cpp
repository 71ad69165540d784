// Table packages: archives, texts and cells, and the tables' state after errors.
#include <gtest/gtest.h>

#include <map>

#include "core/log.h"
#include "game/refdata/columns.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/table_package.h"
#include "io/archive.h"
#include "io/settings.h"
#include "tests/platform/scratch.h"

namespace {
// Gives each test its own reference tables and temporary folder. m_folder is built from m_device
// and must stay declared after it.
class TablePackage : public testing::Test {
protected:
    TablePackage() { Settings::Use("settings/practice.json"); }

    static Bytes Pack(const std::vector<std::pair<std::string, std::string>>& entries, std::string password = "") {
        std::vector<ArchiveFile> files;
        for (auto& [name, text] : entries) files.push_back({name, Bytes(text.begin(), text.end())});
        // An empty password selects the one from the settings, so Settings::Use has to come first.
        if (password.empty()) password = Settings::Get<RefdataSettings>("refdata").packagePassword;
        return Archive::Pack(files, password);
    }

    CReferenceManager m_tables;
    const TemporaryDataFolder m_device;
    const Path m_folder = m_device.folder / "tables";
};
}  // namespace

TEST_F(TablePackage, KeepsTheOrderOfRows) {
    // Rows are separated by ## and cells by semicolons. Row 102 stays first although 101 is
    // smaller, the spaces around its 2 are dropped, and its missing fourth cell is allowed.
    // Neither the unknown table nor the surplus cell makes Load fail.
    ASSERT_TRUE(m_tables.Load(Pack({{"tables/RefArena.ref", "102; 2 ;cold##101;1;warm;5"},
                                    {"RefExtra.sch", "an unknown table"},
                                    {"RefCashProb.ref", "3;1;1##5;2;2##3;7;7;surplus"},
                                    {"RefCommonconfig.ref", "Without##Empty;##Point;1.5"}})));
    EXPECT_EQ(m_tables.GetRefArenas().begin()->ArenaID, 102);
    EXPECT_EQ(m_tables.FindRefArena(102)->ArenaNumber, 2);
    EXPECT_EQ(m_tables.FindRefArena(101)->MaxTrophy, 5);
    EXPECT_EQ(m_tables.FindRefArena(103), nullptr);

    // The two rows with key 3 form one group although a row with key 5 lies between them.
    const auto* groupRows = m_tables.FindRefCashProb(3);
    ASSERT_EQ(groupRows->size(), 2u);
    EXPECT_EQ((*groupRows)[1].Amount, 7);
    EXPECT_EQ(groupRows, m_tables.FindRefCashProb(3));
    EXPECT_EQ(m_tables.GetRefCashProbs().begin()->key, 3);

    // A row without a second cell has no value at all, while a semicolon with nothing after it
    // gives an empty string.
    EXPECT_FALSE(m_tables.FindRefCommonconfig("Without")->ConfigValue);
    EXPECT_EQ(m_tables.FindRefCommonconfig("Empty")->ConfigValue, "");
}

TEST_F(TablePackage, KeepsTheOldTableIfTheNewOneHasErrors) {
    ASSERT_TRUE(m_tables.Load(Pack({{"RefGameTip.ref", "1;old"}, {"RefUserLevel.ref", "1;10"}})));
    const CRefGameTip* oldTip = m_tables.FindRefGameTip(1);
    // The repeated ID 1 spoils only RefUserLevel, which keeps its 10. The tip table from the same
    // package is replaced, so a false result doesn't mean that nothing has changed.
    EXPECT_FALSE(m_tables.Load(Pack({{"RefGameTip.ref", "1;new"}, {"RefUserLevel.ref", "1;20##1;30"}})));
    EXPECT_EQ(m_tables.FindRefGameTip(1)->TipDesc, "new");
    EXPECT_EQ(m_tables.FindRefUserLevel(1)->MaxExp, 10);
    EXPECT_EQ(oldTip->TipDesc, "old") << "pointers to old rows must stay valid";
    EXPECT_FALSE(m_tables.RegistRefUserLevel({}));
}

TEST_F(TablePackage, ReportsCellsThatDoNotFitTheirColumn) {
    // The trailing ## begins an empty second row, 2147483648 is one more than a signed 32-bit
    // integer holds, and integers may not have thousands separators. Such cells throw, whereas a
    // repeated ID makes Load return false.
    for (const char* text : {"1;5##", "1;", "1;4.5", "1;2147483648", "x;1", "1;1,000"}) {
        const Bytes package = Pack({{"RefUserLevel.ref", text}});
        EXPECT_THROW((void)m_tables.Load(package), DataError) << text;
    }
    try {
        (void)m_tables.Load(Pack({{"RefUserLevel.ref", "1;5##2;many"}}));
    } catch (const DataError& error) {
        EXPECT_STREQ(error.what(), "RefUserLevel, row 2: \"many\" does not fit MaxExp");
    }
}

TEST_F(TablePackage, RefusesInvalidPackages) {
    EXPECT_FALSE(m_tables.Load(Bytes()));
    EXPECT_FALSE(m_tables.Load(Bytes(100, 7)));
    EXPECT_FALSE(m_tables.Load(Pack({{"RefUserLevel.ref", "1;5"}}, "another password 123")));
    // These entries differ only in their extension, so both would be the table RefArena.
    EXPECT_FALSE(m_tables.Load(Pack({{"RefArena.ref", "1"}, {"RefArena.sch", "1"}})));
    EXPECT_TRUE(m_tables.GetRefArenas().empty());

    ASSERT_TRUE(Files::Replace(m_folder / "a.refs", Pack({{"RefUserLevel.ref", "1;5"}})));
    // The copy has the same bytes as the archive that loads below, so only the capitals in its
    // extension can be the reason for refusing it.
    std::filesystem::copy(m_folder / "a.refs", m_folder / "a.REFS");
    EXPECT_FALSE(m_tables.Load(m_folder / "a.REFS"));
    EXPECT_FALSE(m_tables.Load(m_folder / "b.refs"));
    EXPECT_TRUE(m_tables.Load(m_folder / "a.refs"));
}

TEST_F(TablePackage, PacksAndUnpacksFolders) {
    // The literal is split because \xBF101 would be read as one long hexadecimal escape. The first
    // three bytes are the UTF-8 byte order mark: the file has 6 bytes, and 3 are left after
    // ExtractToTextFiles has dropped the mark.
    ASSERT_TRUE(Files::Replace(m_folder / "in/RefArena.ref", AsBytes("\xEF\xBB\xBF"
                                                                     "101")));
    ASSERT_TRUE(Files::Replace(m_folder / "in/server.dll", AsBytes("code")));
    ASSERT_TRUE(Files::Replace(m_folder / "in/notes.txt", AsBytes("left out")));
    EXPECT_TRUE(CFileCompressor::CompressFiles(m_folder / "in", m_folder / "a.refs"));
    // ExtractToFiles deletes the archive after a success, so the second extraction needs a copy
    // made beforehand.
    std::filesystem::copy(m_folder / "a.refs", m_folder / "b.refs");
    EXPECT_TRUE(CFileCompressor::ExtractToFiles(m_folder / "a.refs", m_folder / "out"));
    EXPECT_TRUE(CFileCompressor::ExtractToTextFiles(m_folder / "b.refs", m_folder / "texts"));
    EXPECT_EQ(Files::List(m_folder / "out").size(), 2u);
    EXPECT_EQ(Files::Read(m_folder / "out/RefArena.ref")->size(), 6u);
    EXPECT_EQ(Files::Read(m_folder / "texts/RefArena.ref")->size(), 3u);
    EXPECT_FALSE(Files::Exists(m_folder / "a.refs"));

    std::filesystem::create_directories(m_folder / "empty");
    EXPECT_FALSE(CFileCompressor::CompressFiles(m_folder / "empty", m_folder / "c.refs"));
    TableTexts texts;
    EXPECT_TRUE(CFileCompressor::ExtractToDataStrings(m_folder / "c.refs", texts));
}

TEST_F(TablePackage, RefusesEntriesThatLeadOutOfTheFolder) {
    // The second name enters a folder and then climbs two levels. The third is absolute and would
    // replace the target folder when paths are joined. A refused archive isn't deleted.
    for (const char* name : {"../escaped", "in/../../escaped", "/tmp/refdata_escaped"}) {
        ASSERT_TRUE(Files::Replace(m_folder / "a.refs", Pack({{"good", "1"}, {name, "2"}})));
        EXPECT_FALSE(CFileCompressor::ExtractToFiles(m_folder / "a.refs", m_folder / "out")) << name;
        EXPECT_TRUE(Files::Exists(m_folder / "a.refs"));
    }
    EXPECT_FALSE(Files::Exists(m_folder / "escaped"));
    EXPECT_FALSE(Files::Exists("/tmp/refdata_escaped"));
}

TEST_F(TablePackage, CanStillBeLoadedAfterAttemptsWithDamagedData) {
    struct ErrorCounter : Tracked {
        int errorCount = 0;
        void Count(const LogEntry& entry) { errorCount += entry.kind == ELog::Error; }
    } counter;
    OnLog.Add(&counter, &ErrorCounter::Count);
    DataManager data;
    // A loader without data and one with a bad cell both give false and log one error each; the
    // DataError doesn't reach the caller.
    EXPECT_FALSE(data.Load([] { return std::optional<Bytes>(); }));
    EXPECT_FALSE(data.Load([] { return Pack({{"RefUserLevel.ref", "1;x"}}); }));
    EXPECT_FALSE(data.IsLoaded());
    EXPECT_EQ(counter.errorCount, 2);
    EXPECT_TRUE(data.Load([] { return Pack({{"RefUserLevel.ref", "1;5"}}); }));
    // Once tables are loaded, Load returns true without calling the loader, which would throw
    // here.
    EXPECT_TRUE(data.Load([]() -> std::optional<Bytes> { throw std::logic_error("loaded already"); }));
}

TEST_F(TablePackage, ReportsEachErrorInTheSources) {
    // The quoted comma stays in its cell, the blank line is skipped, the empty TipID becomes 0,
    // and {server} becomes the address passed to ReadTableSources.
    ASSERT_TRUE(
        Files::Replace(m_folder / "RefGameTip.csv", AsBytes("TipID,TipDesc\r\n1,\"a, b\"\r\n\r\n,{server}/x\r\n")));
    ASSERT_TRUE(Files::Replace(m_folder / "RefUserLevel.csv", AsBytes("Level,MaxXp\n1,5\n")));
    ASSERT_TRUE(Files::Replace(m_folder / "RefGDPRUrl.csv", AsBytes("Countrycode,PP,PN\nDE,a;b,c\nUS,a\n")));
    ASSERT_TRUE(Files::Replace(m_folder / "RefCountry.csv", AsBytes("Countrycode2,CountryCode3\nde,DEU\nde,DEU\n")));
    ASSERT_TRUE(Files::Replace(m_folder / "RefCashProb.csv", AsBytes("CashGroupID,Amount,Prob\n7,1,1\n7,2,1\n")));
    std::vector<TableProblem> problems;
    const TableTexts texts = ReadTableSources(m_folder, "https://here:1", problems);
    const auto tipTable = std::ranges::find(texts, "RefGameTip", &TableTexts::value_type::first);
    EXPECT_EQ(tipTable->second, "1;a, b##0;https://here:1/x");
    std::map<std::string, std::string> errors;
    for (const TableProblem& problem : problems)
        errors[problem.file + ":" + std::to_string(problem.line)] = problem.text;
    EXPECT_EQ(errors["RefUserLevel.csv:1"], "column 2 is \"MaxXp\" and must be \"MaxExp\"");
    EXPECT_TRUE(errors.contains("RefGDPRUrl.csv:2"));
    EXPECT_TRUE(errors.contains("RefGDPRUrl.csv:3"));
    EXPECT_TRUE(errors.contains("RefArena.csv:0"));
    EXPECT_EQ(errors["RefCountry.csv:3"], "Countrycode2 de is already in line 2");
    EXPECT_FALSE(errors.contains("RefCashProb.csv:3")) << "rows must be allowed to share a group";
}

TEST(Columns, NumbersMayHaveThousandsSeparators) {
    EXPECT_EQ(ParseFloat("1.5"), 1.5f);
    EXPECT_EQ(ParseFloat(" -1,234,567.25 "), -1234567.25f);
    // A comma must be followed by a full group of three digits and may not come after the decimal
    // point, so 1,5 isn't read as one and a half.
    for (const char* text : {"", "1,5", "12,34", "1.5,000", "1,2345", "one"}) EXPECT_FALSE(ParseFloat(text)) << text;
}

TEST(Columns, CanBeReadByName) {
    CRefWeapon row;
    row.Magazine = 7;
    // A column that can't be read as an integer and a name in the wrong case both give 0, which
    // can't be told from a stored 0.
    EXPECT_EQ(IntegerColumn(row, "Magazine"), 7);
    EXPECT_EQ(IntegerColumn(row, "WeaponName"), 0);
    EXPECT_EQ(IntegerColumn(row, "magazine"), 0);
}
