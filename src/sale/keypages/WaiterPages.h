// Pages with a key for each waiter, to log in with.
#pragma once

void WaiterPages_Make(); // for each menu that has a template for them
