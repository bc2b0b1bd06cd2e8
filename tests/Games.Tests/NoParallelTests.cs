// The clock, the main thread and the local preferences are one per process.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
