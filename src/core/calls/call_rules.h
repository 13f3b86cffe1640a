// When the call of a direct function begins, when it begins again, and when it ends. Calls are carried out with frames
// (dfn_calls.cpp) and without (bc_calls.cpp), and no program may learn which of them it was: so both ask here.
//
// - A call begins with its first statement. Interrupts, destructors that are due and other threads come before that.
// - A caller that has nothing left to do ends before the function that it calls begins, if both are written within the
//   same outermost braces: so recursion of this kind takes no room. Any other caller stays, to be seen and suspended.
// - If the function uses the caller's names, the caller only waits, out of sight, and ends when no call uses them
//   any more.
// - A function that calls itself as the last thing it does begins again, and its former local names are gone.
// - A call that ends lets go of its arguments first and then of its names, the latest first. What has a destructor is
//   then due: it runs before the next token is read.
#pragma once

namespace zalvor {

// `Call` is a call under way. Of the function that it is about to call:
//   lends_names()   whether that, or an operand of it, uses the names of this call;
//   waiting()       the call below, if it only waits for this one; otherwise none, which is false.
//
// How many calls end before that function begins: `caller`, which must have nothing left to do, and those below that
// only wait. 0: the function uses the names of `caller`, which stays.
template <class Call> unsigned calls_that_end(Call caller) {
    unsigned count = 0;
    for (; caller && !caller.lends_names(); caller = caller.waiting()) ++count;
    return count;
}

template <class Call> void let_go_of_call(const Call& ended) {
    ended.drop_arguments();
    ended.drop_names();
}

} // namespace zalvor
