#pragma once
#include <string>
#include <vector>

/// A program that talks to a test in lines. It should end when its input does, so that it outlives no test.
class ChildProcess {
public:
    explicit ChildProcess(const std::vector<std::string>& arguments);
    ~ChildProcess(); // kills it
    ChildProcess(const ChildProcess&) = delete;

    void Kill();
    int WaitForExitCode();                       // below 0 after a crash
    bool HasEnded() const { return m_HasEnded; } // ReadLine has reached the end of its output
    void WriteLine(const std::string& line);
    std::string ReadLine(); // waits; empty at the end of its output
    bool HasOutput() const; // there is something to read

private:
    int m_Process = 0, m_Socket = -1;
    bool m_HasEnded = false;
};
