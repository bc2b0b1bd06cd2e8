// The clock, the main thread and the local preferences exist once per process, so these tests run one after another. Test
// projects run in parallel, and a game without a window takes a fraction of a second.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
