// Runs another program of the build, and stops it at the end of the test.
#pragma once
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "io/files.h"

// Forks and executes a program that lies beside the test's own binary, with its standard output
// and error going to a log file. The constructor returns right after the fork, so a test has to
// poll `IsRunning` or `Output` to learn how far the child has got. The destructor asks with
// SIGTERM first and kills after about ten seconds.
class Program {
public:
    Program(const std::string& name, std::vector<std::string> arguments, Path log,
            const Path& content = PathNextToTest("content"))
        : m_log(std::move(log)) {
        Files::Delete(m_log);  // left by an earlier start
        arguments.insert(arguments.begin(), PathNextToTest(name));
        arguments.insert(arguments.end(), {"--content", content});
        std::vector<char*> argumentPointers;
        for (std::string& argument : arguments) argumentPointers.push_back(argument.data());
        argumentPointers.push_back(nullptr);
        std::fflush(nullptr);  // otherwise the child would print buffered text, too
        const pid_t testProcessID = getpid();
        m_processID = fork();
        if (m_processID != 0) return;
        // Ends the child when the test dies without running the destructor. It has no effect for a
        // parent that is already gone, which is why the parent's ID is compared afterwards.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        const bool isReady = getppid() == testProcessID && freopen(m_log.c_str(), "w", stdout) && dup2(1, 2) == 2;
        if (isReady) execv(argumentPointers[0], argumentPointers.data());
        _exit(127);
    }
    ~Program() {
        if (!IsRunning()) return;
        kill(m_processID, SIGTERM);
        for (int i = 0; i < 100 && IsRunning(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
        if (IsRunning()) Kill();
    }
    Program(const Program&) = delete;
    void Kill() {
        kill(m_processID, SIGKILL);
        waitpid(m_processID, nullptr, 0);
        m_isRunning = false;
    }
    bool IsRunning() {
        // `waitpid` gives 0 while the child runs. Another result means that it has been reaped,
        // after which its ID mustn't be waited for again.
        if (m_isRunning && waitpid(m_processID, nullptr, WNOHANG) != 0) m_isRunning = false;
        return m_isRunning;
    }
    pid_t ID() const { return m_processID; }
    std::string Output() const { return ToText(Files::Read(m_log).value_or(Bytes())); }

private:
    static Path PathNextToTest(const std::string& name) {
        return std::filesystem::canonical("/proc/self/exe").parent_path() / name;
    }
    const Path m_log;
    pid_t m_processID = 0;
    bool m_isRunning = true;
};
