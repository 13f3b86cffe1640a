/* The interpreter as a library: a host starts it and, unless it embeds it, hands the thread over to the session. */
#ifndef ZALVOR_H
#define ZALVOR_H

#ifdef __cplusplus
extern "C" {
#endif

#define ZALVOR_EXPORT __attribute__((visibility("default")))

/* Option bits of Zalvor_Initialize. */
#define ZALVOR_NO_POPUPS 0x0002u
#define ZALVOR_NO_GUI 0x0008u
#define ZALVOR_SHOW_OUTPUT 0x1000u
#define ZALVOR_ENDS_WHEN_DONE 0x2000u /* nobody is asked for lines, unless a function is suspended */
#define ZALVOR_OFF_ENDS_SESSION 0x4000u
#define ZALVOR_IGNORE_ENVIRONMENT 0x40000u /* environment variables are no settings */
#define ZALVOR_CONSOLE (ZALVOR_NO_POPUPS | ZALVOR_NO_GUI | ZALVOR_SHOW_OUTPUT | ZALVOR_OFF_ENDS_SESSION)

/* Starts the interpreter on the calling thread. argv[0] is the program. 1: started, 0: failed. */
ZALVOR_EXPORT int Zalvor_Initialize(int argc, char** argv, unsigned options);

/* Replaces the workspace; its latent expression waits for Zalvor_RunLX. 1: loaded, 0: not. */
ZALVOR_EXPORT int Zalvor_LoadWorkspace(const char* path);

/* Runs the session; the process ends with it. */
ZALVOR_EXPORT void Zalvor_RunLX(void);

/* Both at once, on a thread of its own, for a host that goes on meanwhile. Returns when the interpreter has started (1)
   or cannot start (0). */
ZALVOR_EXPORT int engine_start(void);

#ifdef __cplusplus
}
#endif
#endif
