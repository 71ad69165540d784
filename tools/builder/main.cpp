// builder: builds the game's content from its sources.
#include <csignal>
#include <iostream>
#include <map>

#include "tools/builder/build.h"
#include "tools/builder/disk.h"

using namespace Content;

static constexpr const char* HELP =
    "builder [--settings FILE] [--sources FOLDER] [--generated FOLDER] [--target FOLDER] [--cache FOLDER]\n"
    "        [--server https://HOST:PORT] [--release yes]\n"
    "Converts the sources (assets/) into the content that the game reads (content/ next to this program).\n"
    "builder --show MODEL --to PICTURE [--clips all]\n"
    "Draws a built model from four sides, or its clips: buggy/buggy, or the built-in Prefab/Character01.\n";

int main(int count, char** words) {
    std::signal(SIGPIPE, SIG_IGN);  // if a converter ends early, this program must live on to report its error
    // Resolves to the program itself, wherever it is started from. The default output folders lie
    // next to it, whereas "assets" is relative to the working directory.
    const Path program = std::filesystem::read_symlink("/proc/self/exe"), programFolder = program.parent_path();
    // The keys are also the list of known options, and an empty value means that the option was
    // not given.
    std::map<std::string, std::string> options = {{"--sources", "assets"},
                                                  {"--generated", programFolder / "generated"},
                                                  {"--target", programFolder / "content"},
                                                  {"--cache", programFolder / "content-cache"},
                                                  {"--settings", ""},
                                                  {"--server", ""},
                                                  {"--release", "no"},
                                                  {"--show", ""},
                                                  {"--to", "model.png"},
                                                  {"--clips", ""}};
    // Words come in pairs of name and value. An unknown name, or a last name without a value,
    // shows the help and ends with 2; if a name is repeated, the last value counts.
    for (int i = 1; i < count; i += 2) {
        const auto option = options.find(words[i]);
        if (option == options.end() || i + 1 == count) {
            std::cerr << HELP;
            return 2;
        }
        option->second = words[i + 1];
    }
    BuildPlan plan{.sources = options["--sources"],
                   .generated = options["--generated"],
                   .target = options["--target"],
                   .cache = options["--cache"],
                   .settings = options["--settings"],
                   .program = program,
                   .server = options["--server"],
                   .isRelease = options["--release"] == "yes"};
    // With "assets" this is settings/practice.json, with /work/assets it is
    // /work/settings/practice.json. It is used if --settings is missing and the file exists;
    // otherwise the path stays as it was.
    const Path practiceSettings = plan.sources.lexically_normal().parent_path() / "settings" / "practice.json";
    if (plan.settings.empty() && std::filesystem::exists(practiceSettings)) plan.settings = practiceSettings;
    try {
        // This reads the target folder as it is: changed sources show up after a build.
        if (!options["--show"].empty()) {
            WriteIfChanged(options["--to"], DrawModel(plan.target, options["--show"], options["--clips"] == "all"));
            return 0;
        }
        BuildContent(plan, std::cout);
        return 0;
    } catch (const std::exception& problem) {
        // Problems end with 1, wrong use of the options with 2, so scripts can tell them apart.
        std::cerr << problem.what() << "\n";
        return 1;
    }
}
