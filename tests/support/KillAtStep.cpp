#include "tests/support/KillAtStep.h"

#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <iterator>
#include <stdexcept>

namespace support {
namespace {
constexpr long kChanges[] = {
#ifdef SYS_rename
    SYS_rename,   SYS_unlink,    SYS_mkdir,           SYS_rmdir,
#endif
    SYS_renameat, SYS_renameat2, SYS_unlinkat,        SYS_mkdirat,
    SYS_write,    SYS_ftruncate, SYS_copy_file_range, SYS_sendfile};

bool IsChange(pid_t process) {
    __ptrace_syscall_info call{};
    ptrace(PTRACE_GET_SYSCALL_INFO, process, sizeof call, &call);
    return call.op == PTRACE_SYSCALL_INFO_ENTRY &&
           std::ranges::find(kChanges, long(call.entry.nr)) != std::end(kChanges);
}
}  // namespace

bool KillAtStep(int step, std::function<void()> const& work) {
    pid_t const process = fork();
    if (process == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    int status = 0;
    waitpid(process, &status, 0);
    ptrace(PTRACE_SETOPTIONS, process, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
    for (int signal = 0;;) {
        if (ptrace(PTRACE_SYSCALL, process, nullptr, signal) != 0) throw std::runtime_error("no process to follow");
        waitpid(process, &status, 0);
        if (WIFEXITED(status) && WEXITSTATUS(status) == 0) return false;
        if (!WIFSTOPPED(status)) throw std::runtime_error("the work has crashed");
        bool const isCall = WSTOPSIG(status) == (SIGTRAP | 0x80);
        signal = isCall ? 0 : WSTOPSIG(status);
        if (!isCall || !IsChange(process) || --step > 0) continue;
        kill(process, SIGKILL);
        waitpid(process, &status, 0);
        return true;
    }
}
}  // namespace support
