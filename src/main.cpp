/*
 * Installs the hooks, then runs the program with one session and returns its result.
 */
#include "shell/Hooks.h"
#include "shell/Program.h"

int main() {
    Hooks_Install();
    static Session session;
    return static_cast<int>(Program_Run({.Title = "q7r", .Width = 1024, .Height = 768}, session));
}
