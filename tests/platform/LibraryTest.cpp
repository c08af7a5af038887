/*
 * Copies the system's maths library into the test root under a new name and loads it by that name
 * in other letter case.
 */
#include "platform/Library.h"

#include "TestRoot.h"

#include <gtest/gtest.h>

#include <dlfcn.h>

#include <cmath>

TEST(Library, IsFoundByNameAlone) {
    const TestRoot root;
    Dl_info info;
    // The cast picks one overload of cos, whose address leads to the library's file.
    ASSERT_NE(dladdr(reinterpret_cast<void*>(static_cast<double (*)(double)>(cos)), &info), 0);
    std::filesystem::create_directory(root.Folder + "/Windows");
    std::filesystem::copy(info.dli_fname, root.Folder + "/Windows/Dll_Test.dll");
    const Library library("dll_test.dll"), none("dll_none.dll");
    ASSERT_TRUE(library);
    const auto function = library.Find<double(double)>("cos");
    ASSERT_TRUE(function);
    EXPECT_EQ(function(0), 1);
    EXPECT_EQ(library.Find<int()>("none"), nullptr);
    EXPECT_FALSE(none);
}
