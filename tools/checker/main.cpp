// checker: reports faults in the content, and drafts layouts.
#include <unistd.h>

#include <algorithm>
#include <iostream>

#include "core/log.h"
#include "io/files.h"
#include "tools/checker/check.h"
#include "tools/checker/skeleton.h"

// Goes out through Fail with status 2, which tells a wrong command line from faults in the
// content, status 1.
static constexpr const char* HELP =
    "checker [--content FOLDER] [--sources FOLDER] [--warnings yes]   reports errors, and warnings if asked to; fails "
    "if there are any\n"
    "checker skeleton CLASS                                           prints a layout that binds every field\n"
    "checker fill FOLDER [--sources FOLDER]                           writes a layout for each screen that has none\n";

// The source file of a built resource.
static std::string SourceOf(const Path& sources, const Path& file) {
    // The first existing file wins. For "UI/Panel.template", each folder is tried with
    // "UI/Panel.template", "UI/Panel.template.txt" and "UI/Panel.model", in this order. If none
    // exists, the built name is returned, so a finding still names something.
    for (const Path& folder : {sources, sources / "builtin", sources / "devtools", sources / "bundles"})
        for (const char* extension : {"", ".txt", ".model"}) {
            Path source = folder / file;
            // A model's source replaces the extension, while ".txt" is added after it.
            if (std::string(extension) == ".model") source.replace_extension();
            source += extension;
            if (std::filesystem::exists(source)) return source.string();
        }
    return file.string();
}

static int ReportFindings(const Path& content, const Path& sources, const std::vector<RequiredName>& requiredNames,
                          bool showWarnings) {
    int errors = 0, warnings = 0;
    // Must be registered before CheckContent, because loading the content may already write to the
    // log.
    OnLog.Add(nullptr, [](const LogEntry& entry) {  // omits errors, because most are also reported as findings
        if (entry.kind != ELog::Error) std::cerr << entry.text << "\n" << entry.stack;
    });
    for (const Finding& finding : CheckContent(content, requiredNames)) {
        (finding.isError ? errors : warnings) += 1;
        // Hidden warnings are counted all the same and appear in the summary, but they don't
        // change the exit status.
        if (!finding.isError && !showWarnings) continue;
        std::cerr << SourceOf(sources, finding.file) << (finding.line ? ":" + std::to_string(finding.line) : "") << ": "
                  << (finding.isError ? "" : "warning: ") << finding.text << "\n";
    }
    std::cout << "Content: " << errors << " errors, " << warnings << " warnings\n";
    return errors || (showWarnings && warnings) ? 1 : 0;
}

// A temporary folder for data, so that switching languages doesn't change the preferences of the installed game.
struct TemporaryData {
    // The process id keeps checkers that run at the same time apart.
    const Path folder = std::filesystem::temp_directory_path() / ("checker-" + std::to_string(getpid()));
    explicit TemporaryData(const Path& content) { DataFolders::Use(content, folder); }
    ~TemporaryData() {
        std::error_code failure;
        // With an error code, remove_all reports a failure there instead of throwing a filesystem
        // error out of the destructor. A folder that can't be removed simply stays.
        std::filesystem::remove_all(folder, failure);
    }
};

// Returns the status so that callers can report and leave main in one statement.
static int Fail(const std::string& message, int status) {
    std::cerr << message;
    return status;
}

int main(int count, char** words) {
    // By default, the content lies next to the program, but the sources are relative to the
    // current folder.
    Path content = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content", sources = "assets";
    bool showWarnings = false;
    std::vector<std::string> arguments;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (!word.starts_with("--")) {
            arguments.push_back(word);
            continue;
        }
        // Each option takes the next word as its value. If "--content" or "--sources" comes last,
        // the value is empty and the help appears.
        const std::string value = ++i < count ? words[i] : "";
        if (word == "--content" && !value.empty())
            content = value;
        else if (word == "--sources" && !value.empty())
            sources = value;
        else if (word == "--warnings")
            showWarnings = value == "yes";
        else
            return Fail(HELP, 2);
    }
    // Created after the options are read, because it needs the final content folder, and before
    // anything is loaded. It is removed on each return below.
    const TemporaryData data(content);
    try {
        const std::vector<RequiredName> requiredNames = ReadRequired(sources / "required.csv");
        if (arguments.empty()) return ReportFindings(content, sources, requiredNames, showWarnings);
        if (arguments.size() != 2) return Fail(HELP, 2);
        if (arguments[0] == "fill") {
            DraftMissingLayouts(sources, arguments[1], requiredNames);
            return 0;
        }
        // A null type is only reported after the command's name is checked, so a mistyped command
        // shows the help.
        const Type* type = Type::Find(arguments[1]);
        if (arguments[0] != "skeleton") return Fail(HELP, 2);
        if (!type) return Fail("There is no component " + arguments[1] + "\n", 1);
        std::cout << DraftLayout(*type, requiredNames);
        return 0;
    } catch (const std::exception& problem) {
        return Fail(problem.what() + std::string("\n"), 1);
    }
}
