// The clock, the main thread and the local preferences are one per process. Test projects run side by side, and a game played
// without a window takes a fraction of a second.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
