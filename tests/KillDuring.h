// What is left when the till is killed in the middle of its work.
#pragma once

#include "Repeats.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <sys/wait.h>
#include <unistd.h>

inline int Rounds() { return Repeats(50, 1000); }

// Lets work run in a process of its own and kills that after a while. It reports each thing done with one byte.
template<class Work> int KillDuring(Work work, int microseconds) {
    int pipes[2];
    if (pipe(pipes) != 0) return -1;
    const pid_t child = fork();
    if (child == 0) {
        for (int i = 1;; i++) {
            if (!work(i) || write(pipes[1], "+", 1) != 1) _exit(1);
        }
    }
    close(pipes[1]);
    int done = 0;
    char mark;
    if (read(pipes[0], &mark, 1) == 1) done++;
    usleep(static_cast<useconds_t>(microseconds));
    kill(child, SIGKILL);
    while (read(pipes[0], &mark, 1) == 1) done++;
    close(pipes[0]);
    int status;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status));
    return done;
}
