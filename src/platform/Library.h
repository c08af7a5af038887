// A shared library that is loaded by name while the till runs.
#pragma once

#include <string_view>

class Library {
public:
    explicit Library(std::string_view path); // the terminal's; a name alone lies in "\Windows"
    ~Library();
    Library(const Library&) = delete;
    Library& operator=(const Library&) = delete;
    explicit operator bool() const { return Handle != nullptr; }

    // Null: it has no such function.
    template<class F> F* Find(const char* name) const { return reinterpret_cast<F*>(Address(name)); }

private:
    void* Address(const char* name) const;
    void* Handle = nullptr;
};
