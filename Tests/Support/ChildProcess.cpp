/*
 * Runs a program with its input and output joined to one socket, over which a test exchanges lines
 * with it. The constructor starts it, and the destructor kills and reaps it. ReadLine notes the
 * end of the output for HasEnded.
 */
#include "Tests/Support/ChildProcess.h"
#include <csignal>
#include <poll.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

ChildProcess::ChildProcess(const std::vector<std::string>& arguments) {
    int ends[2];
    // The flag keeps both original ends out of the child; the copies made by dup2 don't inherit
    // it.
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) throw std::runtime_error("no socket pair");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    std::vector<char*> argv;
    for (const std::string& argument : arguments) argv.push_back(const_cast<char*>(argument.c_str()));
    argv.push_back(nullptr);
    const int error = posix_spawnp(&m_Process, argv[0], &actions, nullptr, argv.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // Were this copy left open, ReadLine would never see the end of the output.
    close(ends[1]);
    m_Socket = ends[0];
    if (error) throw std::runtime_error("could not start " + arguments[0]);
}

ChildProcess::~ChildProcess() {
    Kill();
    waitpid(m_Process, nullptr, 0);
    close(m_Socket);
}

void ChildProcess::Kill() { kill(m_Process, SIGKILL); }

int ChildProcess::WaitForExitCode() {
    siginfo_t end{};
    // WNOWAIT leaves the process to be reaped by the destructor, so its number isn't reused before
    // then.
    waitid(P_PID, id_t(m_Process), &end, WEXITED | WNOWAIT);
    return end.si_code == CLD_EXITED ? end.si_status : -1;
}

void ChildProcess::WriteLine(const std::string& line) {
    send(m_Socket, (line + "\n").data(), line.size() + 1, MSG_NOSIGNAL);
}

std::string ChildProcess::ReadLine() {
    std::string line;
    for (;;) {
        char c;
        // Reads single bytes so that nothing after the newline is swallowed, which HasOutput would
        // then miss.
        m_HasEnded = read(m_Socket, &c, 1) != 1;
        if (m_HasEnded || c == '\n') return line;
        line += c;
    }
}

bool ChildProcess::HasOutput() const {
    pollfd output = {m_Socket, POLLIN, 0};
    // Also true at the end of the output, where a read returns at once.
    return poll(&output, 1, 0) > 0;
}
